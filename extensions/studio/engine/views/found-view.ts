import { notBuilt } from '../state/not-built.ts'
import type { FoundQuery, FoundView } from '../types/view.ts'

export function foundView(query: FoundQuery): FoundView {
  return notBuilt('foundView', query)
}
