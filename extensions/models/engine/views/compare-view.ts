import type { Section } from '#packages/models'
import { notHereYet } from '../not-here-yet.ts'
import type { CompareView } from '../types.ts'

export async function compareView(_section: Section): Promise<CompareView> {
  return notHereYet('compareView')
}
