/** A terminal cuts a longer line, its end included. The rest would stand at the prompt for ever. */
const HIDDEN_MOST = 1024

/**
 * Whether the engine may type the line: a terminal keeps it whole, and no letter of it presses a key. It may
 * hold a name of somebody’s database, and a tab or ⌃X in one could have the program run a command.
 */
export function canHide(line: string): boolean {
  return !/\p{Cc}/u.test(line) && Buffer.byteLength(line) + 1 <= HIDDEN_MOST
}
