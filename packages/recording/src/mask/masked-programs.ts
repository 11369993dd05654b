import { notBuilt } from '../not-built.ts'
import type { AskingPrograms, Mask } from '../types/index.ts'

export function maskedPrograms(programs: AskingPrograms, mask: Mask): Required<AskingPrograms> {
  return notBuilt('maskedPrograms', programs, mask)
}
