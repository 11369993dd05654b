/**
 * What a terminal answers a program that asks where the cursor is, what it can do, or for its colours and size.
 * https://invisible-island.net/xterm/ctlseqs/ctlseqs.html
 */
const REPORTS = new RegExp(
  [
    '^(?:\\x1b\\[(?:[?>][\\d;]*(?:[cnRu]|\\$y)|0n|\\d+;\\d+R|\\d+(?:;\\d+){2}t)',
    '\\x1b[\\]P][^\\x07\\x1b]*(?:\\x07|\\x1b\\\\))+$',
  ].join('|'),
)

/** Whether keys are a terminal’s own answer: nobody typed them. */
export function areReport(keys: string): boolean {
  return REPORTS.test(keys)
}
