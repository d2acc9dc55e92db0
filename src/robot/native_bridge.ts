/** Ends the listener that it was given for. */
export interface ListenerHandle {
  remove(): Promise<void>;
}

interface DeviceOptions {
  deviceId: string;
}

interface CharacteristicOptions extends DeviceOptions {
  service: string;
  characteristic: string;
}

/** The calls of the app's Bluetooth LE plugin that the robot link uses. Values travel as hexadecimal text. */
export interface BluetoothLePlugin {
  initialize(options: { androidNeverForLocation: boolean }): Promise<void>;
  requestDevice(options: { optionalServices: string[] }): Promise<{ deviceId?: string; name?: string }>;
  connect(options: DeviceOptions & { timeout?: number }): Promise<void>;
  disconnect(options: DeviceOptions): Promise<void>;
  addListener(eventName: string, handler: (event: { value?: string }) => void): Promise<ListenerHandle>;
  requestMtu(options: DeviceOptions & { mtu: number }): Promise<{ value?: number }>;
  write(options: CharacteristicOptions & { value: string }): Promise<void>;
  startNotifications(options: CharacteristicOptions): Promise<void>;
}

/** What an app puts into its web view for the page. */
interface NativeBridge {
  isNativePlatform?(): boolean;
  Plugins?: { BluetoothLe?: BluetoothLePlugin };
}

declare global {
  interface Window {
    Capacitor?: NativeBridge;
  }
}

/** The app's Bluetooth LE plugin, or null when the page doesn't run inside an app that has one. */
export function bluetoothLePlugin(): BluetoothLePlugin | null {
  const bridge = window.Capacitor;
  return (bridge?.isNativePlatform?.() && bridge.Plugins?.BluetoothLe) || null;
}

export function disconnectedEvent(deviceId: string): string {
  return `disconnected|${deviceId}`;
}

/** The plugin names these events in lower case, however the identifiers were passed to it. */
export function notificationEvent(deviceId: string, serviceUuid: string, characteristicUuid: string): string {
  return `notification|${deviceId}|${serviceUuid.toLowerCase()}|${characteristicUuid.toLowerCase()}`;
}
