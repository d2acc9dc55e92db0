const KEY = "rovanelapp.open_lines";

/**
 * Names of the robots that hold the start of a command without its line feed. The tablet stores them: a page that was
 * closed in the middle of a load has to end the line when it is opened again.
 */
export class OpenLines {
  private readonly names_ = new Set(readNames());

  has(robot: string): boolean {
    return this.names_.has(robot);
  }

  begin(robot: string): void {
    if (!this.has(robot)) storeNames(this.names_.add(robot));
  }

  end(robot: string): void {
    if (this.names_.delete(robot)) storeNames(this.names_);
  }
}

function readNames(): string[] {
  try {
    return (localStorage.getItem(KEY) ?? "").split("\n").filter(Boolean);
  } catch {
    return [];
  }
}

function storeNames(names: Set<string>): void {
  try {
    localStorage.setItem(KEY, [...names].join("\n"));
  } catch {
    // A tablet without room or right to store anything remembers them until the page is left.
  }
}
