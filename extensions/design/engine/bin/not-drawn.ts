import { TessaryError } from '#packages/contracts'
import type { DesignProject } from '../types/project.ts'

/** Refuses (409) to take a design away from whoever draws it. */
export function notDrawn({ name, drawing }: DesignProject) {
  if (!drawing) return
  throw new TessaryError(`${name} is being drawn. Stop it first.`, { status: 409 })
}
