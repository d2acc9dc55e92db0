/** `Object.hasOwn`, for tablets from before 2022. */
export function hasOwn(object: object, key: string): boolean {
  return Object.getOwnPropertyDescriptor(object, key) !== undefined;
}
