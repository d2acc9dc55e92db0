import type { BleBackend } from "./ble_backend";
import { NativeBleBackend } from "./native_ble_backend";
import { WebBleBackend } from "./web_ble_backend";

export { NativeBleBackend, WebBleBackend };

/** A new backend of the kind that works here; inside an app that is the app's own. */
export function createBleBackend(): BleBackend {
  const Backend = pickBackend();
  if (Backend) return new Backend();
  const failure = new Error(
    "Bluetooth no disponible. Abre la app desde HTTPS, localhost o instalala como APK.",
  );
  failure.name = "NoBluetoothBackend";
  throw failure;
}

/** The display name of the backend that would be made now. */
export function activeBackendName(): string {
  const Backend = pickBackend();
  return Backend ? new Backend().name() : "none";
}

function pickBackend(): (new () => BleBackend) | null {
  if (NativeBleBackend.isAvailable()) return NativeBleBackend;
  if (WebBleBackend.isAvailable()) return WebBleBackend;
  return null;
}
