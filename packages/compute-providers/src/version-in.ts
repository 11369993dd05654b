/** The version that a program prints of itself; empty when it says none. */
export function versionIn(printed: string): string {
  return /version (\d+(?:\.\d+)*)/.exec(printed)?.[1] ?? ''
}
