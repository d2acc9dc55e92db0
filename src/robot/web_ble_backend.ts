import {
  advise,
  answered,
  type BleBackend,
  type ConnectOptions,
  claimRobot,
  failureReason,
  isLastUser,
  NO_CONNECTION,
  NO_EARLIER_DEVICE,
  NOTHING_CHOSEN,
  SEARCH_REFUSED,
  type ServiceOptions,
} from "./ble_backend";
import { assembleLines, type Bytes, type LineHandler } from "./framing";
import { bleLog } from "./trace";

/** What browsers say that can't even open the chooser; they name it like a chooser closed without a choice. */
const CANNOT_SEARCH = /not available|disabled|denied/i;

/** Reaches the robot through the browser's own Bluetooth interface. */
export class WebBleBackend implements BleBackend {
  /** Kept after a disconnection, so that `reconnect` needs no chooser. */
  device: BluetoothDevice | null = null;
  server: BluetoothRemoteGATTServer | null = null;
  cmdChar: BluetoothRemoteGATTCharacteristic | null = null;
  evtChar: BluetoothRemoteGATTCharacteristic | null = null;
  onDisconnected: (() => void) | null = null;
  _evtBuffer = "";
  private _evtListener: (() => void) | null = null;
  private readonly _lossListener = () => this.onDisconnected?.();
  /** Aborted by `disconnect`, so that a connection still being made notices that it was called off. */
  private _link = new AbortController();

  static isAvailable(): boolean {
    return !!navigator.bluetooth;
  }

  name(): string {
    return "Web Bluetooth";
  }

  async requestAndConnect({ namePrefix, ...service }: ConnectOptions): Promise<{ deviceName: string }> {
    const { signal } = this._link;
    const device = await navigator.bluetooth
      .requestDevice({ filters: [{ namePrefix }], optionalServices: [service.serviceUuid] })
      .catch((failure) => {
        const reason = failureReason(failure);
        const isClosed = failure.name === NOTHING_CHOSEN && !CANNOT_SEARCH.test(reason);
        throw isClosed ? failure : advise(SEARCH_REFUSED, reason);
      });
    if (signal.aborted) throw new Error(NO_CONNECTION);
    this.device = device;
    return this.reconnect(service);
  }

  async reconnect(service: ServiceOptions): Promise<{ deviceName: string }> {
    const { device } = this;
    if (!device?.gatt) throw new Error(NO_EARLIER_DEVICE);
    claimRobot(device, this);
    // The browser hands out one object for each robot and keeps a listener that it already has only once.
    device.addEventListener("gattserverdisconnected", this._lossListener);
    await answered(this._openServer(device.gatt, service));
    return { deviceName: device.name ?? "" };
  }

  supportsWriteWithoutResponse(): boolean {
    // Older web views lack the call; a robot may not offer what the call needs.
    return (
      !!this.cmdChar?.writeValueWithoutResponse && this.cmdChar.properties?.writeWithoutResponse !== false
    );
  }

  maxSingleWriteLength(): number {
    return 65535;
  }

  async write(bytes: Bytes, useNoResponse: boolean): Promise<void> {
    const { cmdChar } = this;
    if (!cmdChar) throw new Error(NO_CONNECTION);
    if (useNoResponse && this.supportsWriteWithoutResponse()) await cmdChar.writeValueWithoutResponse(bytes);
    else if (cmdChar.writeValueWithResponse) await cmdChar.writeValueWithResponse(bytes);
    else await cmdChar.writeValue(bytes);
  }

  async startEvtNotifications(serviceUuid: string, evtUuid: string, onLine: LineHandler): Promise<void> {
    this._removeEvtListener();
    if (!this.server) throw new Error(NO_CONNECTION);
    const service = await this.server.getPrimaryService(serviceUuid);
    const evtChar = await service.getCharacteristic(evtUuid);
    this.evtChar = evtChar;
    this._evtBuffer = "";
    this._evtListener = () => {
      if (evtChar.value) assembleLines(this, evtChar.value, onLine);
    };
    evtChar.addEventListener("characteristicvaluechanged", this._evtListener);
    await evtChar.startNotifications();
  }

  async disconnect(): Promise<boolean> {
    this._link.abort();
    this._link = new AbortController();
    this.device?.removeEventListener("gattserverdisconnected", this._lossListener);
    this._removeEvtListener();
    const isEnded = this._closeServer();
    this.cmdChar = null;
    this.evtChar = null;
    this.server = null;
    return isEnded;
  }

  isConnected(): boolean {
    return !!this.server?.connected;
  }

  private async _openServer(
    gatt: BluetoothRemoteGATTServer,
    { serviceUuid, cmdUuid }: ServiceOptions,
  ): Promise<void> {
    const { signal } = this._link;
    const server = await gatt.connect().catch((failure) => {
      if (signal.aborted) throw failure;
      // While an earlier call still waits for the robot, even one that was given up, the browser fails this one as soon
      // as the robot answers. The next call succeeds.
      return gatt.connect();
    });
    if (signal.aborted) {
      this._closeServer();
      throw new Error(NO_CONNECTION);
    }
    this.server = server;
    const robotService = await server.getPrimaryService(serviceUuid);
    this.cmdChar = await robotService.getCharacteristic(cmdUuid);
  }

  private _closeServer(): boolean {
    const gatt = this.device?.gatt;
    if (!gatt || !isLastUser(this.device, this)) return true;
    try {
      // Also while nothing is connected: it calls off a connection that the browser still tries to make.
      gatt.disconnect();
      return true;
    } catch (failure) {
      bleLog("ERR", `disconnect: ${failureReason(failure)}`);
      return false;
    }
  }

  private _removeEvtListener(): void {
    if (this._evtListener) this.evtChar?.removeEventListener("characteristicvaluechanged", this._evtListener);
    this._evtListener = null;
  }
}
