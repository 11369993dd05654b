import type { Context } from 'hono'
import { badInput, isRecord, present } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { asTarget } from '#packages/parts/src/design/devices.ts'
import { sharpen } from '../figma/sharpen.ts'
import { design } from '../store/design.ts'
import { projectOf } from '../store/references.ts'
import { act, idIn, screenIn, textIf, textOf } from './frame.ts'

const KINDS = ['words', 'variations', 'change', 'more']

/** What the person asks for in words. */
export function changeRoutes(door: Door) {
  door.post('/design/projects/:id/change', postChange)
  door.post('/design/projects/:id/screens/:screen/apply', async (c) => {
    const { who } = await bodyOf(c)
    return act(c, 'design.apply_comments', present({ screen: screenIn(c), who: withoutNull(who) }))
  })
  door.post('/design/projects/:id/refs/:ref/draw', async (c) => {
    const { who } = await bodyOf(c)
    const ref = idIn(c, 'ref')
    await sharpen(idIn(c), ref).catch((error) => {
      design().e.log('design: the frame’s 2x picture didn’t come; drawing from 1x', error)
    })
    return act(c, 'design.screen', present({ mode: 'from-figma', ref, who: withoutNull(who) }))
  })
}

const withoutNull = (value: unknown) => value ?? undefined

async function postChange(c: Context): Promise<Response> {
  const body = await bodyOf(c)
  const id = idIn(c)
  const scope: Record<string, unknown> = isRecord(body.scope) ? body.scope : { kind: 'project' }
  const { kind } = scope
  const part = textIf(scope.target)
  const request = textOf(body.request).trim()
  const who = withoutNull(body.who)
  const brief = request || undefined

  if (kind === 'picture' && part) {
    return act(c, 'design.screen', present({ mode: 'from-figma', ref: part, brief, who }))
  }
  if (body.picture) {
    const picture = textOf(body.picture)
    const input = { mode: 'from-picture', project: id, picture, brief, who }
    return act(c, 'design.screen', present(input))
  }
  if (!request) throw badInput('Say what should change.')
  if (projectOf(id)?.kind === 'svg') return act(c, 'design.task', svgTaskInput(id, request, body))
  if (kind === 'asset') {
    return act(c, 'design.assets', { project: id, action: 'make', prompt: request })
  }

  const attached = Array.isArray(body.attached) ? body.attached.map(textOf) : []
  const input = {
    target: partReference(id, kind, part),
    request,
    theme: withoutNull(scope.theme),
    who,
    on: asTarget(body.on),
    attached: attached.length > 0 ? attached : undefined,
  }
  const options = typeof body.options === 'number' ? body.options : 1
  if (options < 2) return act(c, 'design.change', present(input))
  return act(c, 'design.options', present({ ...input, count: Math.min(4, Math.round(options)) }))
}

function partReference(id: string, kind: unknown, part: string | undefined) {
  if (kind === 'colours' || kind === 'content') return `${id}/${kind}`
  if (kind === 'component') return `${id}/component:${part ?? ''}`
  return kind === 'screen' && part ? `${id}/${part}` : id
}

function svgTaskInput(project: string, goal: string, body: Record<string, unknown>) {
  const who = isRecord(body.who) ? body.who : {}
  const helper = textIf(who.drawnBy)
  const count = Math.round(Number(body.count))
  return present({
    goal,
    project,
    by: helper ? present({ helper, model: textIf(who.model) }) : undefined,
    count: count > 0 ? count : undefined,
    from: textIf(body.from),
    as: KINDS.includes(textOf(body.as)) ? body.as : undefined,
  })
}
