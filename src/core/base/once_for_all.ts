/** A listener for events that come in crowds, such as those of a new project: the action runs once, after them. */
export function onceForAll(action: () => void): () => void {
  let isScheduled = false;
  return () => {
    if (isScheduled) return;
    isScheduled = true;
    setTimeout(() => {
      isScheduled = false;
      action();
    });
  };
}
