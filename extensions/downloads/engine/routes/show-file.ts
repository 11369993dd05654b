import { type Desk, startsNothing } from '#packages/os'

/**
 * Opens a saved file, or shows it in its folder; whether that could be done. What could start something is
 * only ever shown: a link may have brought a program.
 */
export function showFile(
  path: string,
  opens: boolean,
  desk: Pick<Desk, 'open' | 'reveal'>,
): Promise<boolean> {
  return opens && startsNothing(path) ? desk.open(path) : desk.reveal(path)
}
