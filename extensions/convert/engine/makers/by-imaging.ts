import { notBuilt } from '../state/not-built.ts'

/** Draws one picture by the pictures’ process. A size of 0 leaves it as large as it is. */
export async function byImaging(
  input: string,
  to: string,
  size: number,
  out: string,
  signal?: AbortSignal,
): Promise<void> {
  return notBuilt('byImaging', input, to, size, out, signal)
}
