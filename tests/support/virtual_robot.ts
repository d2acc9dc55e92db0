export interface VirtualRobotOptions {
  /** Stand behind the plugin of an app instead of the browser's own Bluetooth interface. */
  native?: boolean;
  name?: string;
  /** Be the same robot as that of the page before in this window. */
  lasting?: boolean;
}

/** What the page can wait for. */
export type RobotStep =
  | "choice"
  | "connection"
  | "service"
  | "commands"
  | "notifications"
  | "write"
  | "disconnection"
  | "initialisation";

/** What a test sees of the robot and does to it. Its settings can change at any time. */
export interface VirtualRobot {
  /** Every write that reached the robot, as it came. */
  writes: { text: string; hex: string; withResponse: boolean }[];
  /** The complete lines among them, without their line feeds. */
  lines: string[];
  /** The program of the last load. */
  program: string | null;
  /** Whether somebody holds the robot. */
  readonly linked: boolean;
  /** Whether the browser still tries to connect the robot. */
  readonly sought: boolean;
  /** How often the device chooser was opened. */
  choosersOpened: number;
  /** The user closes the device chooser without a choice. */
  chooserClosed: boolean;
  /** What the robot lacks of its two characteristics. */
  missing: ("commands" | "events")[];
  /** These get no answer until `answer` is called. */
  hangsAt: RobotStep[];
  answer(): void;
  connectDelay: number;
  /** How long each write takes, and the start of notifications. */
  operationDelay: number;
  /** How many of the next writes the platform refuses. */
  refusals: number;
  /** The bytes that one write without response carries; Bluetooth drops the rest without a word. */
  longestUncheckedWrite: number;
  /** The link breaks with this write, counted from now, and is reported lost a little later; 0 for never. */
  breakAtWrite: number;
  /** No answer to pings. */
  silent: boolean;
  answerDelay: number;
  /** Characters in one notification; 0 for whole lines. */
  pieceSize: number;
  /** The largest MTU that the robot grants; only an app asks for it. */
  mtu: number;
  /** The page's disconnection fails, and the robot doesn't close its side either. */
  holdsLink: boolean;
  sendLine(line: string): void;
  /** Sends one notification as it is, for lines that come in odd pieces. */
  notify(text: string): void;
  /** The robot drops the link and is out of reach until it comes back. */
  breakLink(): void;
  comeBack(): void;
}

declare global {
  interface Window {
    virtualRobot: VirtualRobot;
  }
}

/**
 * Puts one simulated robot behind the page's Bluetooth and offers it as `window.virtualRobot`.
 *
 * The function uses nothing from outside itself, so that a browser driver can carry its text into a page before the
 * page loads: `page.addInitScript(installVirtualRobot, { native: true })`.
 */
export function installVirtualRobot(options: VirtualRobotOptions = {}): VirtualRobot {
  // How the ids of its service and its characteristics end. The robot behind the browser's own Bluetooth has the whole
  // ids.
  const SERVICE = "1";
  const COMMANDS = "2";
  const EVENTS = "3";
  const LONGEST_WEB_WRITE = 512;
  const name = options.name ?? "ROVANEL-0001";

  interface Link {
    busy: boolean;
    notify: ((value: Uint8Array<ArrayBuffer>) => void) | null;
  }
  const PAST = "virtual robot";
  const past = JSON.parse(
    (options.lasting && sessionStorage.getItem(PAST)) || '{"received":[],"linked":false}',
  );
  // A browser ends the link with the page, an app doesn't.
  let link: Link | null = options.native && past.linked ? { busy: false, notify: null } : null;
  let reachable = true;
  /** Kept when a link breaks: the robot waits for the rest of the line. */
  let received: number[] = past.received;
  let tellPageOfLoss = () => {};
  const unanswered: (() => void)[] = [];
  /** The browser's calls that wait for a connection, oldest first. */
  let connectCalls: { calledOff: boolean }[] = [];
  /** What they all wait for. */
  let opening: Promise<void> | null = null;

  const robot: VirtualRobot = {
    writes: [],
    lines: [],
    program: null,
    get linked() {
      return link !== null;
    },
    get sought() {
      return connectCalls.some(({ calledOff }) => !calledOff);
    },
    choosersOpened: 0,
    chooserClosed: false,
    missing: [],
    hangsAt: [],
    answer() {
      robot.hangsAt = [];
      for (const goOn of unanswered.splice(0)) goOn();
    },
    connectDelay: 0,
    operationDelay: 0,
    refusals: 0,
    longestUncheckedWrite: 244,
    breakAtWrite: 0,
    silent: false,
    answerDelay: 0,
    pieceSize: 0,
    mtu: 247,
    holdsLink: false,
    sendLine(line) {
      const text = `${line}\r\n`;
      const size = robot.pieceSize || text.length;
      for (let start = 0; start < text.length; start += size) robot.notify(text.slice(start, start + size));
    },
    notify(text) {
      link?.notify?.(new TextEncoder().encode(text));
    },
    breakLink() {
      reachable = false;
      endLink();
    },
    comeBack() {
      reachable = true;
    },
  };

  function failure(kind: string, message: string): DOMException {
    return new DOMException(message, kind);
  }

  function find(uuid: string, ending: string): void {
    if (!uuid.endsWith(ending)) throw failure("NotFoundError", `The robot has no ${uuid} there.`);
  }

  async function wait(milliseconds: number): Promise<void> {
    if (milliseconds) await new Promise((resolve) => setTimeout(resolve, milliseconds));
  }

  /** Completes at once, unless the robot hangs at this step. */
  async function reach(step: RobotStep): Promise<void> {
    if (robot.hangsAt.includes(step)) await new Promise<void>((goOn) => unanswered.push(goOn));
  }

  async function openLink(): Promise<void> {
    await wait(robot.connectDelay);
    await reach("connection");
    if (!reachable) throw failure("NetworkError", "Bluetooth Device is no longer in range.");
    link ??= { busy: false, notify: null };
    remember();
  }

  function remember(): void {
    if (options.lasting) sessionStorage.setItem(PAST, JSON.stringify({ received, linked: link !== null }));
  }

  function endLink(): void {
    if (!link) return;
    link = null;
    remember();
    tellPageOfLoss();
  }

  function endLinkFromPage(): void {
    if (robot.holdsLink) throw failure("NetworkError", "The link could not be closed.");
    endLink();
  }

  function currentLink(): Link {
    if (!link) throw failure("NetworkError", "GATT Server is disconnected.");
    return link;
  }

  /** Bluetooth refuses an operation while another one is under way. */
  async function operate(step: RobotStep, operation: (usedLink: Link) => void): Promise<void> {
    const usedLink = currentLink();
    if (usedLink.busy) throw failure("NetworkError", "GATT operation already in progress.");
    usedLink.busy = true;
    await wait(robot.operationDelay);
    await reach(step);
    usedLink.busy = false;
    if (usedLink !== link) throw failure("NetworkError", "GATT Server is disconnected.");
    operation(usedLink);
  }

  function startNotifications(notify: Link["notify"]): Promise<void> {
    return operate("notifications", (usedLink) => {
      if (robot.missing.includes("events")) throw failure("NotFoundError", "No such characteristic.");
      usedLink.notify = notify;
    });
  }

  function write(bytes: Uint8Array, withResponse: boolean): Promise<void> {
    return operate("write", () => {
      if (robot.refusals > 0) {
        robot.refusals--;
        throw failure("NotSupportedError", "GATT operation failed for unknown reason.");
      }
      take(withResponse ? bytes : bytes.subarray(0, robot.longestUncheckedWrite), withResponse);
      if (robot.breakAtWrite > 0 && --robot.breakAtWrite === 0) {
        setTimeout(robot.breakLink, 10);
        throw failure("NetworkError", "GATT operation failed for unknown reason.");
      }
    });
  }

  function take(bytes: Uint8Array, withResponse: boolean): void {
    const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
    robot.writes.push({ text: new TextDecoder().decode(bytes), hex, withResponse });
    for (const byte of bytes) {
      if (byte !== 0x0a) {
        received.push(byte);
        continue;
      }
      const line = new TextDecoder().decode(Uint8Array.from(received));
      received = [];
      robot.lines.push(line);
      obey(line);
    }
    remember();
  }

  function obey(line: string): void {
    if (line.startsWith("LD|")) robot.program = line.slice(3);
    if (line === "PING|" && !robot.silent) setTimeout(() => robot.sendLine("PONG"), robot.answerDelay);
    if (line === "BYE|" && !robot.holdsLink) setTimeout(endLink, 100);
  }

  function standBehindBrowser(): void {
    // The browser hands out the same object for the same robot, however often it is chosen.
    const device = Object.assign(new EventTarget(), {
      id: "virtual-robot",
      name,
      gatt: {
        get connected() {
          return link !== null;
        },
        /** Of several calls that wait for the robot, the browser lets only the first succeed. */
        async connect() {
          const call = { calledOff: false };
          const isFirst = connectCalls.push(call) === 1;
          opening ??= openLink().finally(() => {
            opening = null;
            connectCalls = [];
          });
          await opening;
          if (call.calledOff) {
            link = null;
            throw failure("AbortError", "The GATT connect attempt was cancelled.");
          }
          if (!isFirst) throw failure("NetworkError", "Connection Error: Connection attempt failed.");
          return device.gatt;
        },
        disconnect() {
          for (const call of connectCalls) call.calledOff = true;
          endLinkFromPage();
        },
        async getPrimaryService(service: string) {
          await reach("service");
          currentLink();
          find(service, SERVICE);
          return { getCharacteristic };
        },
      },
    });
    tellPageOfLoss = () => device.dispatchEvent(new Event("gattserverdisconnected"));

    async function getCharacteristic(uuid: string) {
      const isForCommands = uuid.endsWith(COMMANDS);
      if (isForCommands) await reach("commands");
      const ownLink = currentLink();
      // A characteristic doesn't outlive the connection on which it was found.
      const writeOnOwnLink = async (value: Uint8Array, withResponse: boolean) => {
        if (ownLink !== link) throw failure("InvalidStateError", "Characteristic is no longer valid.");
        if (value.length > LONGEST_WEB_WRITE) {
          throw failure("InvalidModificationError", "Value can't exceed 512 bytes.");
        }
        await write(value, withResponse);
      };
      if (isForCommands && !robot.missing.includes("commands")) {
        return {
          properties: { write: true, writeWithoutResponse: true },
          writeValueWithResponse: (value: Uint8Array) => writeOnOwnLink(value, true),
          writeValueWithoutResponse: (value: Uint8Array) => writeOnOwnLink(value, false),
        };
      }
      find(uuid, EVENTS);
      const events = Object.assign(new EventTarget(), {
        value: null as DataView | null,
        startNotifications: () =>
          startNotifications((value) => {
            events.value = new DataView(value.buffer);
            events.dispatchEvent(new Event("characteristicvaluechanged"));
          }),
      });
      return events;
    }

    let closeChooser = () => {};
    const bluetooth = {
      async requestDevice({ filters }: { filters: { namePrefix: string }[] }) {
        robot.choosersOpened++;
        // A new chooser takes the place of the one that is open.
        closeChooser();
        const closed = new Promise<void>((close) => {
          closeChooser = close;
        }).then(() => {
          throw failure("NotFoundError", "User cancelled the requestDevice() chooser.");
        });
        await Promise.race([reach("choice"), closed]);
        if (robot.chooserClosed || !filters.some(({ namePrefix }) => name.startsWith(namePrefix))) {
          throw failure("NotFoundError", "User cancelled the requestDevice() chooser.");
        }
        return device;
      },
    };
    Object.defineProperty(navigator, "bluetooth", { configurable: true, value: bluetooth });
    Object.assign(window, { Capacitor: undefined });
  }

  function standBehindApp(): void {
    const deviceId = "00:11:22:33:44:55";
    const handlers = new Map<string, Set<(event: { value?: string }) => void>>();
    const tell = (eventName: string, event: { value?: string }) => {
      for (const handler of handlers.get(eventName) ?? []) handler(event);
    };
    tellPageOfLoss = () => tell(`disconnected|${deviceId}`, {});

    const plugin = {
      initialize: () => reach("initialisation"),
      async requestDevice() {
        robot.choosersOpened++;
        await reach("choice");
        if (robot.chooserClosed) throw { errorMessage: "requestDevice cancelled." };
        return { deviceId, name };
      },
      connect: openLink,
      async disconnect() {
        await reach("disconnection");
        currentLink();
        endLinkFromPage();
      },
      async addListener(eventName: string, handler: (event: { value?: string }) => void) {
        const sameEvent = handlers.get(eventName) ?? new Set();
        handlers.set(eventName, sameEvent.add(handler));
        return { remove: async () => void sameEvent.delete(handler) };
      },
      async requestMtu({ mtu }: { mtu: number }) {
        currentLink();
        return { value: Math.min(mtu, robot.mtu) };
      },
      async write({ service, characteristic, value }: Record<string, string>) {
        find(service, SERVICE);
        find(characteristic, COMMANDS);
        const bytes = Uint8Array.from(value.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
        await write(bytes, true);
      },
      async startNotifications({ service, characteristic }: Record<string, string>) {
        find(service, SERVICE);
        find(characteristic, EVENTS);
        const eventName = `notification|${deviceId}|${service}|${characteristic}`.toLowerCase();
        await startNotifications((value) => {
          const hex = Array.from(value, (byte) => byte.toString(16).padStart(2, "0").toUpperCase());
          tell(eventName, { value: hex.join(" ") });
        });
      },
    };
    Object.assign(window, {
      Capacitor: { isNativePlatform: () => true, Plugins: { BluetoothLe: plugin } },
    });
  }

  if (options.native) standBehindApp();
  else standBehindBrowser();
  window.virtualRobot = robot;
  return robot;
}
