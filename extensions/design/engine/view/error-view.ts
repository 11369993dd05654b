import type { DesignProject } from '../types/project.ts'
import type { DesignDetail } from '../types/views.ts'

/** Why the last draw failed, with what was asked of it; a draw under way hides it. */
export function errorView({ drawing, error }: DesignProject): DesignDetail['error'] {
  return drawing ? undefined : error
}
