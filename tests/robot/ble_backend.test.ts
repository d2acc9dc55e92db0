import { expect, test, vi } from "vitest";
import * as RovanelBle from "../../src/robot/rovanel_ble";
import { RovanelBleManager } from "../../src/robot/rovanel_ble_manager";
import { installVirtualRobot } from "../support/virtual_robot";

const { SERVICE_UUID: serviceUuid, CMD_UUID: cmdUuid } = new RovanelBleManager();
const SERVICE = { serviceUuid, cmdUuid };

test.each([
  { native: false, Backend: RovanelBle.WebBleBackend },
  { native: true, Backend: RovanelBle.NativeBleBackend },
])("a backend that was disconnected can connect its robot again (%o)", async ({ native, Backend }) => {
  vi.useFakeTimers();
  const robot = installVirtualRobot({ native });
  const backend = RovanelBle.createBleBackend();
  expect(backend).toBeInstanceOf(Backend);
  expect(RovanelBle.activeBackendName()).toBe(backend.name());
  await expect(backend.reconnect(SERVICE)).rejects.toThrow("Sin dispositivo previo");
  await expect(backend.write(new Uint8Array(1), false)).rejects.toThrow("No conexion BLE");

  const connecting = backend.requestAndConnect({ namePrefix: "ROVANEL-", ...SERVICE });
  await vi.advanceTimersByTimeAsync(1000);
  expect(await connecting).toEqual({ deviceName: "ROVANEL-0001" });
  const lost = vi.fn();
  backend.onDisconnected = lost;
  await backend.disconnect();
  expect([backend.isConnected(), robot.linked]).toEqual([false, false]);
  lost.mockClear();

  await backend.reconnect(SERVICE);
  await vi.advanceTimersByTimeAsync(0);
  expect([backend.isConnected(), robot.linked]).toEqual([true, true]);
  robot.breakLink();
  expect(lost).toHaveBeenCalledTimes(1);
  expect(backend.isConnected()).toBe(false);
});
