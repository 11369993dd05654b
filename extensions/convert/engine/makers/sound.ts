import { notBuilt } from '../state/not-built.ts'
import type { MadeBy, Making } from '../types/conversion.ts'
import type { SoundTo } from '../ways/formats.ts'
import type { Trim } from './trim-args.ts'

export interface SoundOptions extends Trim {
  to: SoundTo
}

/** A sound as another kind, or a video’s sound. */
export async function makeSound(making: Making, options: SoundOptions): Promise<MadeBy> {
  return notBuilt('makeSound', making, options)
}
