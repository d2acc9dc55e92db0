import type { CDPSession, Page } from "@playwright/test";

const ADDRESS = "09:09:09:09:09:09";
const SERVICE = "5b50c66e-3f40-4f4e-87b6-1f62f69b0001";
const COMMANDS = "5b50c66e-3f40-4f4e-87b6-1f62f69b0002";
const EVENTS = "5b50c66e-3f40-4f4e-87b6-1f62f69b0003";
/** Without this descriptor the browser starts no notifications. */
const NOTIFICATION_SETTINGS = "00002902-0000-1000-8000-00805f9b34fb";
const SUCCESS = 0;

/** What a browser needs so that a `RadioRobot` can be in its reach. */
export const RADIO_FLAGS = [
  "--headless=new",
  "--enable-experimental-web-platform-features",
  "--enable-features=WebBluetooth",
];

/** A robot behind the browser's own Bluetooth: only the radio below it is simulated. */
export class RadioRobot {
  /** All text that was written to the robot. */
  received = "";
  /** Whether connections and writes wait for `answer`. */
  private silent_ = false;
  private unanswered_: (() => Promise<unknown>)[] = [];

  private constructor(private readonly radio_: CDPSession) {}

  /** Puts a robot into reach, and lets the user choose it whenever the page opens the device chooser. */
  static async appear(page: Page): Promise<RadioRobot> {
    const browser = page.context().browser();
    if (!browser) throw new Error("The page belongs to no browser of its own.");
    const radio = await browser.newBrowserCDPSession();
    const robot = new RadioRobot(radio);
    await radio.send("BluetoothEmulation.enable", { state: "powered-on", leSupported: true });
    await robot.comeBack();
    radio.on("BluetoothEmulation.gattOperationReceived", ({ type }) =>
      robot.reply_(() =>
        radio.send("BluetoothEmulation.simulateGATTOperationResponse", {
          address: ADDRESS,
          type,
          code: SUCCESS,
        }),
      ),
    );
    radio.on("BluetoothEmulation.characteristicOperationReceived", ({ characteristicId, type, data }) => {
      if (data) robot.received += Buffer.from(data, "base64").toString();
      robot.reply_(() =>
        radio.send("BluetoothEmulation.simulateCharacteristicOperationResponse", {
          characteristicId,
          type,
          code: SUCCESS,
        }),
      );
    });
    await chooseFirstDevice(page);
    return robot;
  }

  async breakLink(): Promise<void> {
    await this.radio_.send("BluetoothEmulation.simulateGATTDisconnection", { address: ADDRESS });
  }

  /** A lost link takes the robot's services with it, and its place in the chooser. */
  async comeBack(): Promise<void> {
    await this.radio_.send("BluetoothEmulation.simulatePreconnectedPeripheral", {
      address: ADDRESS,
      name: "ROVANEL-0001",
      manufacturerData: [],
      knownServiceUuids: [SERVICE],
    });
    const { serviceId } = await this.radio_.send("BluetoothEmulation.addService", {
      address: ADDRESS,
      serviceUuid: SERVICE,
    });
    await this.radio_.send("BluetoothEmulation.addCharacteristic", {
      serviceId,
      characteristicUuid: COMMANDS,
      properties: { write: true },
    });
    const { characteristicId } = await this.radio_.send("BluetoothEmulation.addCharacteristic", {
      serviceId,
      characteristicUuid: EVENTS,
      properties: { notify: true },
    });
    await this.radio_.send("BluetoothEmulation.addDescriptor", {
      characteristicId,
      descriptorUuid: NOTIFICATION_SETTINGS,
    });
  }

  fallSilent(): void {
    this.silent_ = true;
  }

  /** How many connections and writes wait for an answer. */
  get waiting(): number {
    return this.unanswered_.length;
  }

  async answer(): Promise<void> {
    this.silent_ = false;
    await Promise.all(this.unanswered_.splice(0).map((reply) => reply()));
  }

  private reply_(reply: () => Promise<unknown>): void {
    if (this.silent_) this.unanswered_.push(reply);
    else reply();
  }
}

async function chooseFirstDevice(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send("DeviceAccess.enable");
  const answeredRequests = new Set<string>();
  session.on("DeviceAccess.deviceRequestPrompted", ({ id, devices: [device] }) => {
    // The browser reports a request again for each device that it finds, and ends when it is answered twice.
    if (!device || answeredRequests.has(id)) return;
    answeredRequests.add(id);
    session.send("DeviceAccess.selectPrompt", { id, deviceId: device.id });
  });
}
