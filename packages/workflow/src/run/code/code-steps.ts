import { notHereYet } from '../../not-here-yet.ts'
import type { CodeSteps } from '../types.ts'

/** Begins the process of one run’s compute and match steps. */
export function codeSteps(): CodeSteps {
  return notHereYet('codeSteps')
}
