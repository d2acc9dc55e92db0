/** What a line of the link's trace is about. */
type TraceKind = "CONN" | "TX" | "RX" | "ERR" | "WARN";

/** Writes one step of the robot link to the console, with the time of day to the millisecond. */
export function bleLog(kind: TraceKind, message: string): void {
  const time = new Date();
  const clock = time.toLocaleTimeString("es-PE", { hourCycle: "h23" });
  const milliseconds = String(time.getMilliseconds()).padStart(3, "0");
  try {
    console.log(`[${clock}.${milliseconds}] ${kind} ${message}`);
  } catch {
    // Some apps put their own console into the page; a trace that fails must not break the link.
  }
}
