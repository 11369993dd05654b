/** "one device", "3 devices": for the log and for cards. */
export function howMany(count: number, what: string): string {
  return count === 1 ? `one ${what}` : `${count} ${what}s`
}
