import { type Desk, typeOfFile } from '#packages/os'

/**
 * Opens a saved file, or shows it in its folder; whether that could be done. What is no picture, sound,
 * video or PDF is only ever shown: a link may have brought a program, which would start.
 */
export function showFile(
  path: string,
  opens: boolean,
  desk: Pick<Desk, 'open' | 'reveal'>,
): Promise<boolean> {
  const isKnown = typeOfFile(path) !== 'application/octet-stream'
  return opens && isKnown ? desk.open(path) : desk.reveal(path)
}
