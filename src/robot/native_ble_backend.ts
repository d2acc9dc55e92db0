import { ignoringFailure, pause, within } from "../core/base/waiting";
import {
  ANSWER_LIMIT_MS,
  advise,
  answered,
  type BleBackend,
  type ConnectOptions,
  claimRobot,
  DISCONNECT_LIMIT_MS,
  failureReason,
  isLastUser,
  NO_CONNECTION,
  NO_EARLIER_DEVICE,
  NOTHING_CHOSEN,
  ROBOT_SILENT,
  SEARCH_REFUSED,
} from "./ble_backend";
import { assembleLines, type Bytes, bytesToHex, hexToBytes, type LineHandler } from "./framing";
import {
  type BluetoothLePlugin,
  bluetoothLePlugin,
  disconnectedEvent,
  type ListenerHandle,
  notificationEvent,
} from "./native_bridge";
import { bleLog } from "./trace";

const CONNECT_TRIES = 3;
/** The radio needs a moment between scanning, a failed connection and a new one. */
const RADIO_PAUSE_MS = 800;
const SETTLE_MS = 50;
const DEFAULT_MTU = 23;
const WANTED_MTU = 247;
/** What each write spends of the MTU on its own header. */
const WRITE_HEADER = 3;
const SMALLEST_WRITE = 20;

/** Reaches the robot through the Bluetooth LE plugin of the app that shows the page. */
export class NativeBleBackend implements BleBackend {
  plugin: BluetoothLePlugin | null = null;
  /** Kept after a disconnection, so that `reconnect` needs no picker. */
  deviceId: string | null = null;
  deviceName = "";
  serviceUuid: string | null = null;
  cmdUuid: string | null = null;
  evtUuid: string | null = null;
  onDisconnected: (() => void) | null = null;
  _evtBuffer = "";
  private _disconnectHandle: ListenerHandle | null = null;
  private _evtHandle: ListenerHandle | null = null;
  private _initialized = false;
  private _connected = false;
  private _negotiatedMtu = DEFAULT_MTU;
  /** Aborted by `disconnect`, so that whatever is still under way notices that the link was called off. */
  private _link = new AbortController();

  static isAvailable(): boolean {
    return !!bluetoothLePlugin();
  }

  name(): string {
    return "Bluetooth LE (app)";
  }

  async _ensureInit(): Promise<void> {
    if (this._initialized) return;
    const plugin = bluetoothLePlugin();
    this.plugin = plugin;
    // A missing permission makes the picker fail, with a clearer message than this call has.
    if (plugin) await ignoringFailure(() => answered(plugin.initialize({ androidNeverForLocation: true })));
    this._initialized = true;
  }

  async requestAndConnect({ serviceUuid, cmdUuid }: ConnectOptions): Promise<{ deviceName: string }> {
    const { signal } = this._link;
    await this._ensureInit();
    const { plugin } = this;
    // A tablet may ask for permission first. Whoever taps again meanwhile gets one picker, not two.
    if (!plugin || signal.aborted) throw new Error(NO_CONNECTION);
    this.serviceUuid = serviceUuid;
    this.cmdUuid = cmdUuid;
    const { deviceId, name } = await pickDevice(plugin, serviceUuid);
    this.deviceId = deviceId;
    this.deviceName = name;
    await pause(RADIO_PAUSE_MS);
    // Before there is a link: many that break do so in their first moment, and the page would call them linked.
    if (!signal.aborted) ignoringFailure(() => this._listenForLoss(plugin, deviceId));
    await this._connectInTries(plugin, deviceId, signal);
    setTimeout(() => {
      if (!signal.aborted) ignoringFailure(() => this._requestMtu(plugin, deviceId));
    }, SETTLE_MS);
    return { deviceName: name };
  }

  async reconnect(): Promise<{ deviceName: string }> {
    const { plugin, deviceId } = this;
    if (!plugin || !deviceId) throw new Error(NO_EARLIER_DEVICE);
    await answered(this._connect(plugin, { deviceId }, this._link.signal));
    if (!this._disconnectHandle) ignoringFailure(() => this._listenForLoss(plugin, deviceId));
    return { deviceName: this.deviceName };
  }

  /** Never: such a write completes before the robot has it, and a long program would flood the tablet's radio. */
  supportsWriteWithoutResponse(): boolean {
    return false;
  }

  maxSingleWriteLength(): number {
    return Math.max(SMALLEST_WRITE, this._negotiatedMtu - WRITE_HEADER);
  }

  async write(bytes: Bytes): Promise<void> {
    const { plugin, deviceId, serviceUuid, cmdUuid } = this;
    if (!plugin || !deviceId || !serviceUuid || !cmdUuid) throw new Error(NO_CONNECTION);
    await plugin.write({
      deviceId,
      service: serviceUuid,
      characteristic: cmdUuid,
      value: bytesToHex(bytes),
    });
  }

  async startEvtNotifications(serviceUuid: string, evtUuid: string, onLine: LineHandler): Promise<void> {
    const { plugin, deviceId } = this;
    if (!plugin || !deviceId) throw new Error(NO_CONNECTION);
    this.evtUuid = evtUuid;
    this._evtBuffer = "";
    await this._removeEvtListener();
    const eventName = notificationEvent(deviceId, serviceUuid, evtUuid);
    this._evtHandle = await this._addListener(plugin, eventName, ({ value }) =>
      assembleLines(this, hexToBytes(value), onLine),
    );
    await plugin.startNotifications({ deviceId, service: serviceUuid, characteristic: evtUuid });
  }

  async disconnect(): Promise<boolean> {
    this._link.abort();
    this._link = new AbortController();
    const isEnded = await this._closeConnection();
    await ignoringFailure(() => this._disconnectHandle?.remove());
    this._disconnectHandle = null;
    await this._removeEvtListener();
    this._connected = false;
    return isEnded;
  }

  isConnected(): boolean {
    return this._connected;
  }

  private async _connectInTries(
    plugin: BluetoothLePlugin,
    deviceId: string,
    signal: AbortSignal,
  ): Promise<void> {
    let failure: unknown;
    for (let tries = 0; tries < CONNECT_TRIES; tries++) {
      if (signal.aborted) throw new Error(NO_CONNECTION);
      try {
        const connecting = this._connect(plugin, { deviceId, timeout: ANSWER_LIMIT_MS }, signal);
        return await within(ANSWER_LIMIT_MS, connecting, "timeout");
      } catch (error) {
        failure = error;
      }
      await ignoringFailure(() => within(DISCONNECT_LIMIT_MS, this._closeConnection()));
      await pause(RADIO_PAUSE_MS);
    }
    throw advise(ROBOT_SILENT, `Connect (${CONNECT_TRIES} intentos): ${failureReason(failure)}`);
  }

  private async _connect(
    plugin: BluetoothLePlugin,
    options: { deviceId: string; timeout?: number },
    signal: AbortSignal,
  ): Promise<void> {
    claimRobot(options.deviceId, this);
    await plugin.connect(options);
    if (signal.aborted) {
      // Nobody waits for this connection any more: left open, it would keep the robot from every tablet.
      await this._closeConnection();
      throw new Error(NO_CONNECTION);
    }
    this._connected = true;
  }

  private async _listenForLoss(plugin: BluetoothLePlugin, deviceId: string): Promise<void> {
    this._disconnectHandle = await this._addListener(plugin, disconnectedEvent(deviceId), () => {
      this._connected = false;
      this.onDisconnected?.();
    });
  }

  private async _requestMtu(plugin: BluetoothLePlugin, deviceId: string): Promise<void> {
    const { value } = await plugin.requestMtu({ deviceId, mtu: WANTED_MTU });
    if (value && value > 0) this._negotiatedMtu = value;
  }

  private async _addListener(
    plugin: BluetoothLePlugin,
    eventName: string,
    handler: (event: { value?: string }) => void,
  ): Promise<ListenerHandle> {
    const { signal } = this._link;
    const handle = await plugin.addListener(eventName, handler);
    if (signal.aborted) {
      await ignoringFailure(() => handle.remove());
      throw new Error(NO_CONNECTION);
    }
    return handle;
  }

  private async _removeEvtListener(): Promise<void> {
    await ignoringFailure(() => this._evtHandle?.remove());
    this._evtHandle = null;
  }

  private async _closeConnection(): Promise<boolean> {
    const { plugin, deviceId } = this;
    if (!plugin || !deviceId || !isLastUser(deviceId, this)) return true;
    try {
      await plugin.disconnect({ deviceId });
    } catch (failure) {
      // A robot that has already closed its side leaves nothing to end.
      if (this._connected) bleLog("ERR", `disconnect: ${failureReason(failure)}`);
      return !this._connected;
    }
    return true;
  }
}

async function pickDevice(
  plugin: BluetoothLePlugin,
  serviceUuid: string,
): Promise<{ deviceId: string; name: string }> {
  // Neither a name filter nor a request to switch Bluetooth on: on some tablets that one leaves the app.
  const picked = await plugin.requestDevice({ optionalServices: [serviceUuid] }).catch((failure) => {
    throw pickerFailure(`Picker: ${failureReason(failure, "fallo")}`);
  });
  if (!picked?.deviceId) throw advise(SEARCH_REFUSED, "Picker: sin deviceId");
  return { deviceId: picked.deviceId, name: picked.name ?? "" };
}

/** The plugin tells only by its English words whether the user closed the picker, or what else went wrong. */
function pickerFailure(reason: string): Error {
  if (/cancel/i.test(reason)) return new DOMException(reason, NOTHING_CHOSEN);
  return advise(/no device/i.test(reason) ? ROBOT_SILENT : SEARCH_REFUSED, reason);
}
