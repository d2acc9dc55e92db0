export function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/** Waits for some work, but fails when it takes too long. The work itself goes on. */
export function within<T>(milliseconds: number, work: Promise<T>, lateMessage?: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(lateMessage)), milliseconds);
  });
  return Promise.race([work, tooLate]).finally(() => clearTimeout(timer));
}

/** Waits for a step whose failure changes nothing for the caller. */
export async function ignoringFailure(step: () => unknown): Promise<void> {
  try {
    await step();
  } catch {
    // The caller goes on in the same way.
  }
}
