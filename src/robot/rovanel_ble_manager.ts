import { now } from "../core/base/clock";
import { ignoringFailure, pause, within } from "../core/base/waiting";
import {
  advise,
  answered,
  type BleBackend,
  DISCONNECT_LIMIT_MS,
  failureReason,
  NOTHING_CHOSEN,
  ROBOT_SILENT,
} from "./ble_backend";
import { type Bytes, chunkSize, encodeLine } from "./framing";
import { OpenLines } from "./open_lines";
import * as RovanelBle from "./rovanel_ble";
import { bleLog } from "./trace";

const NOT_CONNECTED = "No hay conexion BLE";
const LOST_WHILE_SENDING = "Conexion perdida durante envio";
const RECONNECT_FAILED = "No se pudo reconectar al dispositivo";
const CONNECT_FAILED = "Error al conectar";
const WRITE_FAILED = "El robot no contesta. Apágalo y enciéndelo.";
const NAMELESS_ROBOT = "ROVANEL-????";

/** So long a further connect means the same as the first: a double tap, or impatience until the chooser shows. */
const SAME_TAP_MS = 1000;
const RECONNECT_STEP_MS = 1000;
const WRITE_LIMIT_MS = 5000;
/** A platform may fail the writes of a lost link before it reports the loss. */
const LOSS_REPORT_MS = 50;
const CHUNK_PAUSE_MS = 20;
/** For callers that give no time; the page gives its own. */
const DEFAULT_PING_LIMIT_MS = 2000;
const RELEASE_SEND_LIMIT_MS = 1000;
const BYE_LIMIT_MS = 800;
/** The robot reads the command and closes its side before the link goes. */
const BYE_PAUSE_MS = 250;

type Write = (bytes: Bytes) => Promise<void>;

interface PendingPing {
  issuedAt: number;
  timer: ReturnType<typeof setTimeout>;
  complete(milliseconds: number | null): void;
}

/**
 * The page's one entry to the robot.
 *
 * Links are numbered: whatever makes, loses or ends a link takes the next number, and a connect, a reconnection or a
 * command of an older number stops by itself at its next step.
 */
export class RovanelBleManager {
  readonly SERVICE_UUID = "5b50c66e-3f40-4f4e-87b6-1f62f69b0001";
  readonly CMD_UUID = "5b50c66e-3f40-4f4e-87b6-1f62f69b0002";
  readonly EVT_UUID = "5b50c66e-3f40-4f4e-87b6-1f62f69b0003";
  readonly CFG_UUID = "5b50c66e-3f40-4f4e-87b6-1f62f69b0004";
  readonly NAME_PREFIX = "ROVANEL-";
  /** Bytes in one write on a backend that doesn't say what it carries. */
  readonly MTU = 20;

  backend: BleBackend | null = null;
  connected = false;
  deviceName = "";
  /** Set to the maximum to forbid reconnection. */
  reconnectAttempts = 0;
  maxReconnectAttempts = 3;

  onConnectionChange: ((connected: boolean, name: string, connecting: boolean) => void) | null = null;
  onError: ((message: string) => void) | null = null;
  onSendProgress: ((percentage: number) => void) | null = null;
  onEvent: ((line: string) => void) | null = null;

  private readonly _pendingPings: PendingPing[] = [];
  /** The last queued send, without its outcome: the next one starts after it in any case. */
  private _sendChain: Promise<void> | null = null;
  private _linkNumber = 0;
  /** The last link on which a write took too long. */
  private _hangingLink = 0;
  /** Whether a connect or a series of reconnections is under way; these handle a loss of the link themselves. */
  private _opening = false;
  private _lostWhileOpening = false;
  private _runningConnect: Promise<boolean> | null = null;
  private _connectTime = 0;
  private _runningRelease: Promise<boolean> | null = null;
  private readonly _openLines = new OpenLines();
  /** Ends the wait for the last write. */
  private _abandonWrite = () => {};

  /**
   * Lets the user choose a robot and links it, in place of whatever was linked or sought before. Never fails; false
   * when there is no link.
   */
  connect(): Promise<boolean> {
    const time = now();
    if (this._runningConnect && time - this._connectTime < SAME_TAP_MS) return this._runningConnect;
    this._connectTime = time;
    const running = this._connect().finally(() => {
      if (this._runningConnect === running) this._runningConnect = null;
    });
    this._runningConnect = running;
    return running;
  }

  /** Ends the link without a word to the robot. */
  async disconnect(): Promise<void> {
    bleLog("CONN", "disconnect manual");
    const link = this._endLink();
    const { backend } = this;
    if (backend) await this._letGo(backend);
    if (link === this._linkNumber) this._reportChange(false, "", false);
  }

  /** Sends one command, given without its line feed, after those that were sent before it. */
  send(text: string): Promise<void> {
    if (!this.connected || !this.backend) return Promise.reject(new Error(NOT_CONNECTED));
    const link = this._linkNumber;
    const sent = (this._sendChain ?? Promise.resolve()).then(() => this._doSend(text, link));
    this._sendChain = ignoringFailure(() => sent);
    return sent;
  }

  sendPing(): Promise<void> {
    return this.send("PING|");
  }

  sendLoad(program: string): Promise<void> {
    return this.send(`LD|${program}`);
  }

  /** Completes with the milliseconds until the robot's answer, or with null when none came in time. */
  pingAwait(timeoutMs?: number): Promise<number | null> {
    return new Promise((resolve, reject) => {
      const ping: PendingPing = {
        issuedAt: now(),
        timer: setTimeout(() => {
          this._forgetPing(ping);
          resolve(null);
        }, timeoutMs || DEFAULT_PING_LIMIT_MS),
        complete: resolve,
      };
      this._pendingPings.push(ping);
      this.sendPing().catch((failure) => {
        this._forgetPing(ping);
        reject(failure);
      });
    });
  }

  /** Frees the robot for another tablet. Never fails; false when the robot may still be linked, out of reach for all. */
  release(): Promise<boolean> {
    this._runningRelease ??= this._release().finally(() => {
      this._runningRelease = null;
    });
    return this._runningRelease;
  }

  private async _connect(): Promise<boolean> {
    const link = this._nextLink(true);
    bleLog("CONN", `solicitando dispositivo... (${RovanelBle.activeBackendName()})`);
    this._reportChange(false, "", true);
    try {
      // A release still speaks with its robot, and its last step would cut a new link to the same one.
      await this._runningRelease;
      if (this.backend) await this._letGo(this.backend);
      if (link !== this._linkNumber) return false;
      const backend = this._newBackend();
      const { deviceName } = await backend.requestAndConnect({
        namePrefix: this.NAME_PREFIX,
        serviceUuid: this.SERVICE_UUID,
        cmdUuid: this.CMD_UUID,
      });
      if (link !== this._linkNumber) return false;
      this.deviceName = deviceName || NAMELESS_ROBOT;
      bleLog("CONN", `conectado: ${this.deviceName}`);
      if (await this._completeLink(link)) return true;
      throw new Error(ROBOT_SILENT);
    } catch (failure) {
      await this._failConnect(link, failure);
      return false;
    }
  }

  private async _failConnect(link: number, failure: unknown): Promise<void> {
    if (link !== this._linkNumber) return;
    bleLog("ERR", `connect: ${failureReason(failure)}`);
    if (!(await this._giveUp(link))) return;
    const { name, message } = (failure ?? {}) as Partial<Error>;
    if (name !== NOTHING_CHOSEN) this.onError?.(message || CONNECT_FAILED);
  }

  private _newBackend(): BleBackend {
    const backend = RovanelBle.createBleBackend();
    this.backend = backend;
    backend.onDisconnected = () => {
      if (backend !== this.backend) return;
      bleLog("CONN", "disconnected");
      if (this._opening) this._lostWhileOpening = true;
      else if (this.connected) this._onDisconnected();
      else this._reportChange(false, "", false);
    };
    return backend;
  }

  /** Starts the event lines of a new connection; true when the link is still the current one and still up then. */
  private async _completeLink(link: number): Promise<boolean> {
    this._lostWhileOpening = false;
    await this._setupBackendNotifications();
    if (link !== this._linkNumber || this._lostWhileOpening) return false;
    this._opening = false;
    this.connected = true;
    this.reconnectAttempts = 0;
    this._reportChange(true, this.deviceName, false);
    return true;
  }

  /** A robot without event lines can still be loaded and released; one that never answers can't. */
  private async _setupBackendNotifications(): Promise<void> {
    const { backend } = this;
    if (!backend) return;
    const started = backend.startEvtNotifications(this.SERVICE_UUID, this.EVT_UUID, (line) => {
      if (backend === this.backend) this._dispatchEventLine(line);
    });
    await answered(
      started.catch((failure) => bleLog("WARN", `EVT no disponible: ${failureReason(failure)}`)),
    );
  }

  private _dispatchEventLine(line: string): void {
    bleLog("RX", line);
    const [ping] = this._pendingPings;
    if (ping && line.startsWith("PONG")) {
      this._forgetPing(ping);
      ping.complete(now() - ping.issuedAt);
    }
    this.onEvent?.(line);
  }

  private _forgetPing(ping: PendingPing): void {
    clearTimeout(ping.timer);
    const index = this._pendingPings.indexOf(ping);
    if (index >= 0) this._pendingPings.splice(index, 1);
  }

  /** Tries to get a lost link back, with a longer pause before each attempt. */
  private async _onDisconnected(): Promise<void> {
    const mayReconnect = this.reconnectAttempts < this.maxReconnectAttempts;
    const link = this._nextLink(mayReconnect);
    this._abandonWrite();
    if (!mayReconnect) {
      this._reportChange(false, "", false);
      return;
    }
    while (this.reconnectAttempts < this.maxReconnectAttempts) {
      this.reconnectAttempts++;
      this._reportChange(false, this.deviceName, true);
      await pause(this.reconnectAttempts * RECONNECT_STEP_MS);
      if (link !== this._linkNumber) return;
      if (await this._reconnect(link)) return;
      if (link !== this._linkNumber) return;
    }
    if (await this._giveUp(link)) this.onError?.(RECONNECT_FAILED);
  }

  private async _reconnect(link: number): Promise<boolean> {
    const { backend } = this;
    if (!backend) return false;
    try {
      await backend.reconnect({ serviceUuid: this.SERVICE_UUID, cmdUuid: this.CMD_UUID });
      return link === this._linkNumber && (await this._completeLink(link));
    } catch {
      return false;
    }
  }

  /** Leaves no half-made link behind that would keep the robot occupied; false when a newer link has begun. */
  private async _giveUp(link: number): Promise<boolean> {
    if (this.backend) await this._letGo(this.backend);
    if (link !== this._linkNumber) return false;
    this._opening = false;
    this._reportChange(false, "", false);
    return true;
  }

  private _letGo(backend: BleBackend): Promise<boolean> {
    return within(DISCONNECT_LIMIT_MS, backend.disconnect()).catch(() => false);
  }

  /** Ends what ran on the link before and gives the number of what begins now. */
  private _nextLink(opening: boolean): number {
    this.connected = false;
    this._sendChain = null;
    this._opening = opening;
    return ++this._linkNumber;
  }

  private _endLink(): number {
    this.reconnectAttempts = this.maxReconnectAttempts;
    this._runningConnect = null;
    return this._nextLink(false);
  }

  private _reportChange(connected: boolean, name: string, connecting: boolean): void {
    this.onConnectionChange?.(connected, name, connecting);
  }

  private async _doSend(text: string, link: number): Promise<void> {
    const { backend } = this;
    if (!this.connected || !backend) throw new Error(NOT_CONNECTED);
    this._checkLink(link);
    const bytes = encodeLine(text);
    bleLog("TX", `(${bytes.length}B) ${text}`);
    const noResponse = backend.supportsWriteWithoutResponse();
    const size = chunkSize(backend.maxSingleWriteLength?.() ?? this.MTU);
    const write = (part: Bytes) => this._write(backend, part, link);
    if (this._openLines.has(this.deviceName)) {
      await this._endOpenLine(write);
      this._checkLink(link);
    }
    // Without a response nobody would notice that Bluetooth drops the end of a longer write.
    if (noResponse && bytes.length <= size && (await this._writeWhole(write, bytes, link))) return;
    await this._writeChunks(write, bytes, size, link);
  }

  private async _write(backend: BleBackend, bytes: Bytes, link: number): Promise<void> {
    const written = backend.write(bytes, backend.supportsWriteWithoutResponse());
    const abandoned = new Promise<never>((_, reject) => {
      this._abandonWrite = () => reject(new Error(LOST_WHILE_SENDING));
    });
    try {
      await within(WRITE_LIMIT_MS, Promise.race([written, abandoned]), WRITE_FAILED);
    } catch (failure) {
      // Bluetooth refuses every write beside one that hangs.
      if (failureReason(failure) === WRITE_FAILED) this._hangingLink = link;
      else await pause(LOSS_REPORT_MS);
      this._checkLink(link);
      throw advise(WRITE_FAILED, `write: ${failureReason(failure)}`);
    }
  }

  /** One write arrives whole or not at all: even a failed one leaves no line open in the robot. */
  private async _writeWhole(write: Write, bytes: Bytes, link: number): Promise<boolean> {
    try {
      await write(bytes);
    } catch (failure) {
      if (link === this._hangingLink) throw failure;
      bleLog("ERR", `WNR single fallo (${failureReason(failure)}), pruebo en chunks`);
      return false;
    }
    this.onSendProgress?.(100);
    return true;
  }

  private async _writeChunks(write: Write, bytes: Bytes, size: number, link: number): Promise<void> {
    const total = bytes.length;
    bleLog("TX", `chunking: ${total}B en bloques de ${size}`);
    for (let start = 0; start < total; start += size) {
      this._checkLink(link);
      const end = Math.min(start + size, total);
      if (end < total) this._openLines.begin(this.deviceName);
      try {
        await write(bytes.subarray(start, end));
      } catch (failure) {
        bleLog("ERR", `chunk ${start}/${total} fallo: ${failureReason(failure)}`);
        throw failure;
      }
      this.onSendProgress?.(Math.round((end / total) * 100));
      if (end < total) await pause(CHUNK_PAUSE_MS);
    }
    this._openLines.end(this.deviceName);
    bleLog("TX", `OK (${total}B en chunks)`);
  }

  /**
   * Without this the robot would read the next command as the rest of one that broke off. It may keep the start of a
   * program that ends here: no command takes a line back, only the next load replaces it.
   */
  private async _endOpenLine(write: Write): Promise<void> {
    await write(encodeLine(""));
    this._openLines.end(this.deviceName);
  }

  /** A command belongs to the link on which it was sent: its rest must not reach a robot on a newer one. */
  private _checkLink(link: number): void {
    if (link !== this._linkNumber) throw new Error(LOST_WHILE_SENDING);
  }

  private async _release(): Promise<boolean> {
    bleLog("CONN", "release: iniciado");
    const { backend, connected, _sendChain: lastSend } = this;
    if (!backend) {
      await this.disconnect();
      return true;
    }
    const link = this._endLink();
    if (lastSend) {
      await ignoringFailure(() => within(RELEASE_SEND_LIMIT_MS, lastSend));
      // What was being sent fails now, before anyone is told that the robot is free.
      this._abandonWrite();
      await lastSend;
    }
    if (connected) await this._sayBye(backend);
    const isEnded = await this._letGo(backend);
    if (this.backend === backend) this.backend = null;
    if (link === this._linkNumber) this._reportChange(false, "", false);
    bleLog("CONN", "release: completado");
    return isEnded;
  }

  private async _sayBye(backend: BleBackend): Promise<void> {
    const deadline = now() + BYE_LIMIT_MS;
    const write = (bytes: Bytes) =>
      within(deadline - now(), backend.write(bytes, backend.supportsWriteWithoutResponse()), "BYE timeout");
    try {
      if (this._openLines.has(this.deviceName)) await this._endOpenLine(write);
      await write(encodeLine("BYE|"));
    } catch (failure) {
      bleLog("WARN", `BYE fallo (${failureReason(failure)}), igual desconecto`);
      return;
    }
    bleLog("TX", "BYE| enviado");
    await pause(BYE_PAUSE_MS);
  }
}
