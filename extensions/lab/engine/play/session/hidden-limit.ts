/** A terminal cuts a longer line, its end included. The rest would stand at the prompt for ever. */
const HIDDEN_MOST = 1024

/** Whether the engine may type the line: it is one, and a terminal keeps it whole. */
export function canHide(line: string): boolean {
  return !/[\r\n]/.test(line) && Buffer.byteLength(line) + 1 <= HIDDEN_MOST
}
