import { designFetch } from '../store/design.ts'

const PICTURE_MS = 120_000

/** The picture at an address that Figma gave, which needs no key. */
export async function framePicture(address: string): Promise<Buffer> {
  const response = await designFetch(address, { signal: AbortSignal.timeout(PICTURE_MS) })
  if (!response.ok) throw new Error(`${response.status} from the picture's address`)
  return Buffer.from(await response.arrayBuffer())
}
