import { pictures } from '#packages/media'

/** How long a GIF shows each frame, in milliseconds. */
export async function gifDelays(file: string): Promise<number[]> {
  const { delays = [0] } = await pictures().facts(file)
  return delays
}
