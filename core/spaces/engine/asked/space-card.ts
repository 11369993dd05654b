import type { FunctionResult } from '#packages/contracts'
import type { Space } from '#packages/spaces'
import { spaceOpen } from '../places.ts'

/** What a function answers that did something with one space. */
export function spaceCard(
  space: Pick<Space, 'id'>,
  summary: string,
  data: Record<string, unknown> = {},
): FunctionResult {
  return { summary, open: spaceOpen(space.id), data: { space: space.id, ...data } }
}
