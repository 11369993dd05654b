import type { By } from '#packages/contracts'
import type { Worker } from '#packages/models'
import { code } from '../bound.ts'
import type { CodeProject } from '../types.ts'

export const CHANGES = { app: 'code', role: 'changes' } as const

/**
 * Who changes a project: whom the call names, else the project’s own helper while it is ready, else
 * whom the person set. Throws 400 when nobody can.
 */
export function workerFor({ helper }: Pick<CodeProject, 'helper'>, named?: By): Worker {
  const { who } = code().e.models
  const { app, role } = CHANGES
  const own = helper && who.helperState(helper) === 'ready' ? helper : undefined
  if (!named) return who.must(app, role, own && { helper: own })
  // An effort names nobody, and a bare model may be one of several helpers’.
  if (own && !named.helper && !named.model?.includes('/')) {
    const worker = who(app, role, { ...named, helper: own })
    if (!('refused' in worker)) return worker
  }
  return who.must(app, role, named)
}
