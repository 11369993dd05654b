import { present } from '#packages/contracts'
import { CODE_FUNCTION, HELPERS, type NodeOf } from '../../graph.ts'
import { hold, holdCall } from '../check/hold.ts'
import { isWrittenOut } from '../check/written-out.ts'
import { outcomeText, textOf } from '../text.ts'
import type { CallAsk, Outlets, StepEnd } from '../types.ts'
import type { RunUnderWay, Step } from '../under-way.ts'
import { fieldsAt, placedText, valueAt } from '../values.ts'
import { changesThings, runCall } from './run-call.ts'

export async function callStep(node: NodeOf<'call'>, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  return run.sending(
    () => fieldsAt(node.args, scope),
    (args) => callWith(args, node, step),
  )
}

async function callWith(
  args: Record<string, unknown>,
  node: NodeOf<'call'>,
  step: Step,
): Promise<StepEnd> {
  const { run } = step
  const { world, outlets, dry } = run.options
  const changes = changesThings(world, node.function)

  if (run.way === 'dry' && !changes) {
    const recorded = await dry?.kept?.(node.function, args)
    if (recorded)
      return { ended: 'done', data: recorded.data, text: outcomeText({ ok: true, ...recorded }) }
    return { ended: 'held', would: holdCall(step, node, args) }
  }
  if (run.way !== 'real' && (changes || maySendAway(run, node))) {
    return { ended: 'held', would: holdCall(step, node, args) }
  }
  if (changes && outlets?.call) {
    return callThrough(outlets.call, { node: node.id, function: node.function, args }, run)
  }
  return runCall(node.function, args, run)
}

/** Whether a read goes to an address that may hold what the run has read: nobody approved a try. */
function maySendAway({ options: { graph }, params }: RunUnderWay, node: NodeOf<'call'>): boolean {
  if (node.function !== 'web.read') return false
  return !Object.values(node.args).every((value) => isWrittenOut(value, graph, params))
}

/** Once the outlet let the call go, the call’s own end counts, whatever the outlet makes of it. */
async function callThrough(
  outlet: NonNullable<Outlets['call']>,
  ask: CallAsk,
  run: RunUnderWay,
): Promise<StepEnd> {
  let call: Promise<StepEnd> | undefined
  async function go() {
    call ??= runCall(ask.function, ask.args, run)
    const end = await call
    if (end.ended === 'done') return { ok: true, data: end.data } as const
    return { ok: false, reason: ('reason' in end && end.reason) || end.ended } as const
  }

  try {
    const answer = await outlet(ask, go)
    if (call) return await call
    if (!answer.done) return { ended: 'skipped', reason: answer.reason }
    const data = answer.data ?? null
    return { ended: 'done', data, text: data === null ? `called ${ask.function}` : textOf(data) }
  } catch (error) {
    if (call) return await call
    throw error
  }
}

/** A coding helper’s work on a branch of one of Code’s projects. */
export async function codeStep(node: NodeOf<'code'>, step: Step): Promise<StepEnd> {
  const { run, scope } = step
  const { id, helper, project, model } = node
  const branch = placedText(node.branch, scope).trim()
  if (branch === '') {
    throw new Error('its branch came out empty: a helper that writes needs a branch')
  }
  const sees = node.sees ? valueAt(node.sees, scope) : []
  const args = present({
    helper,
    project,
    branch,
    says: placedText(node.says, scope),
    sees: Array.isArray(sees) ? sees : [sees],
    model,
  })
  if (run.way === 'real') return runCall(CODE_FUNCTION, args, run)
  const would = `would start ${HELPERS[helper]} in ${project} on ${branch}`
  hold(step, { kind: 'call', node: id, function: CODE_FUNCTION, args, would })
  return { ended: 'held', would }
}
