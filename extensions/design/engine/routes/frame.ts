import type { Context } from 'hono'
import { type Card, missing, TessaryError } from '#packages/contracts'
import { pressFor } from '#packages/engine'
import { asTarget, type TargetId } from '#packages/parts/src/design/devices.ts'
import { trialsEnded } from '../edits/trials.ts'
import { design } from '../store/design.ts'
import { projectOf } from '../store/references.ts'
import type { DesignProject } from '../types/project.ts'
import type { Theme } from '../types/rendering.ts'
import type { DesignDetail } from '../types/views.ts'
import { detail } from '../view/detail.ts'

export const themeOf = (value: unknown): Theme => (value === 'dark' ? 'dark' : 'light')

/** As text when one was sent, or a number: no list or record is any. */
export const textIf = (value: unknown): string | undefined =>
  value === undefined || typeof value === 'object' ? undefined : String(value)

export const textOf = (value: unknown): string => textIf(value) ?? ''

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The targets in a list, or in one value, each once; what names none is left out. */
export function targetList(value: unknown): TargetId[] {
  const values = Array.isArray(value) ? value : [value]
  return [...new Set(values.flatMap((one) => asTarget(one) ?? []))]
}

export const targetIn = (c: Context) => asTarget(c.req.query('target'))

export const idIn = (c: Context, name = 'id') => c.req.param(name) ?? ''

/** A screen’s reference, from the path. */
export const screenIn = (c: Context) => `${idIn(c)}/${idIn(c, 'screen')}`

/** A design’s detail, or null when it isn’t there. */
export function out(id: string, target?: TargetId): DesignDetail | null {
  const project = projectOf(id)
  return project ? detail(project, target) : null
}

/** The design of the path; 404 when it isn’t there. */
export function askedDesign(c: Context): DesignProject {
  const project = projectOf(idIn(c))
  if (project) return project
  throw missing(
    'That design isn’t here.',
    'It was deleted or moved. Open Design to see what is there.',
  )
}

/** Changes the path’s design and answers it as it then is. */
export async function write(
  c: Context,
  change: (project: DesignProject) => unknown,
): Promise<Response> {
  const project = projectOf(idIn(c))
  if (!project) return c.json(null)
  await change(project)
  return c.json(out(project.id, targetIn(c)))
}

/** The same for what replaces the design’s files: an edit that is being tried out ends first. */
export function writeAfterTrials(
  c: Context,
  change: (project: DesignProject) => unknown,
): Promise<Response> {
  return write(c, async (project) => {
    await trialsEnded(project.id)
    return change(project)
  })
}

/** Has one of Design’s functions act on the path’s design and answers it as it then is. */
export async function act(c: Context, name: string, input: object): Promise<Response> {
  if (!projectOf(idIn(c))) return c.json(null)
  try {
    await press(name, input)
  } catch (error) {
    // A function that this engine lacks changes nothing.
    if (!(error instanceof TessaryError) || error.status !== 404) throw error
  }
  return c.json(out(idIn(c), targetIn(c)))
}

/** Calls a function as the person’s press. A failed card is a 409 with its words. */
export function press(name: string, input: object): Promise<Card> {
  return pressFor(design().e, name, input, 409)
}
