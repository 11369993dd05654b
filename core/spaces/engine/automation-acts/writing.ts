import { badInput, type FunctionResult, present } from '#packages/contracts'
import { findRecord } from '../automations/records.ts'
import { spaces } from '../bound.ts'
import { startSetUp, steerSetUp } from '../set-up/start.ts'
import { workerFor } from '../set-up/worker-for.ts'
import { AGENT_ROLE } from '../shared.ts'
import type { Act, Asked } from './types.ts'

/* What the automation agent does: it writes a new automation, or changes one. */

export async function setUp({
  space,
  want = '',
  by,
  ctx,
  ...asked
}: Asked): Promise<FunctionResult> {
  const wish = want.trim()
  if (!wish) throw badInput('Say in one line what it should do.')
  const files = filesOf({ ctx, ...asked })
  const worker = await spaces().e.models.who.start(ctx, AGENT_ROLE, by)
  const { task, session, open, name } = await startSetUp(ctx, space.id, wish, worker, { files })
  return {
    summary: `Setting it up in ${space.name}: ${wish.slice(0, 80)}`,
    task,
    data: { space: space.id, automation: name, session, gate: 'new' },
    open,
  }
}

export const changeIt: Act = async ({ space, name, want = '', by, ctx, ...asked }) => {
  const wish = want.trim()
  if (!wish) throw badInput('Say in one line what to change.')
  const record = findRecord(space.id, name)
  const files = filesOf({ ctx, ...asked })
  const steered = steerSetUp(record, wish, files)
  if (steered) return steeredCard(space.id, steered)

  const { who } = spaces().e.models
  await who.refresh()
  const worker = await who.start(ctx, AGENT_ROLE, workerFor(by, record.id))
  const started = await startSetUp(ctx, space.id, wish, worker, { name, files })
  // Another change may have begun a turn while the worker was found.
  if (started.steered) return steeredCard(space.id, started)
  const { task, session, open } = started
  return {
    summary: `Changing “${record.title}”: ${wish.slice(0, 80)}`,
    task,
    data: { space: space.id, automation: name, session },
    open,
  }
}

function steeredCard(
  space: string,
  { task, session, open, name }: Awaited<ReturnType<typeof startSetUp>>,
): FunctionResult {
  return {
    summary: 'Said to the agent at work: it reads this after its current step',
    data: present({ space, automation: name, session, steered: true, working: task }),
    open,
  }
}

function filesOf({ ctx, attach = [] }: Pick<Asked, 'ctx' | 'attach'>): string[] {
  return attach.map((path) => ctx.pathFor(path, { reads: true }))
}
