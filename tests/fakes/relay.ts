import type { Frame } from '#packages/contracts'
import type { ChainLink } from '#packages/contracts/tessary-crypto.ts'

export interface FakeRelay {
  /** Its address, as the settings of a home take it. */
  origin: string
  /** The device list of each handle. A test may put others in their place. */
  lists: Map<string, ChainLink[]>
  /** Every frame that came, also those that it dropped. */
  frames: Frame[]
  rings: { handle: string; line: string }[]
  isOn(device: string): boolean
  /** Drops the frames that fit, until the function it gives is called. */
  drop(reason: 'off' | 'rate', fits?: (frame: Frame) => boolean): () => void
  /** Does what the next request to that path asks, but cuts the line before it answers. */
  loseAnswer(path: string): void
  /** Ends a device’s link; it may dial again. */
  cut(device: string): void
  /** Lets nothing through on a device’s link any more, without closing it. */
  freeze(device: string): void
  /** Nobody reaches it until `up`. */
  down(): void
  up(): void
  close(): Promise<void>
}

export async function fakeRelay(_options: { port?: number } = {}): Promise<FakeRelay> {
  throw new Error('not here yet')
}
