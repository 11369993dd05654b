import { present } from '#packages/contracts'
import type { DesignProject } from '../types/project.ts'
import type { DesignDetail } from '../types/views.ts'

/** Why the last draw failed; a draw under way hides it. */
export function errorView({ drawing, error }: DesignProject): DesignDetail['error'] {
  if (drawing || !error) return undefined
  const { line, quote, say, fix, at } = error
  return present({ line, quote, say, fix, at })
}
