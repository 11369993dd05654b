import { badInput, blocked, byOf, lowerFirst, present } from '#packages/contracts'
import { mockMode } from '#packages/models'
import { UPLOADS_MISSING, uploadsReady } from '../media/uploads.ts'
import { offered } from '../models/offered.ts'
import { taskFor } from '../models/task-for.ts'
import { RequestError } from '../requests/request-error.ts'
import { validate } from '../requests/validate.ts'
import { taskOf } from '../rules/grid.ts'
import { partOf } from '../rules/parts.ts'
import type { MakingAsk, PreparedRequest, RunShape } from '../types/ask.ts'
import { attachmentFacts } from './attachment-facts.ts'
import { choose } from './choose.ts'
import { definitionProblem } from './definition-problem.ts'
import { LONGEST_PROMPT, leftOut } from './left-out.ts'
import { missingInputs } from './missing-inputs.ts'
import { sendsFiles } from './sends-files.ts'
import { shapeRun } from './shape-run.ts'
import { slotRole } from './slot-role.ts'
import { routed } from './ways.ts'

const MOST_ATTACHMENTS = 16

interface Options {
  strict?: boolean
  /** Reads no balance. */
  quick?: boolean
}

/** Reads an ask. A send is strict: it throws what a price only tells in `refused`. */
export async function prepare(
  ask: MakingAsk,
  { strict = false, quick }: Options = {},
): Promise<PreparedRequest> {
  const part = partOf(ask.part)
  if (!part) throw badInput(`There is no part called ${ask.part}.`)
  refuseTooMany(ask.attachments)
  const attached = await Promise.all(ask.attachments.map(attachmentFacts))
  const kinds = attached.map(({ kind }) => kind)
  const chosen = choose(part, kinds, byOf(ask), offered())
  const { model } = chosen
  const taskId = taskFor(part, model, kinds)
  if (!taskId) throw badInput(`${model.name} can’t do ${lowerFirst(part.label)}.`)
  const task = taskOf(taskId)

  // Half of a letter that takes two would make the whole of it unreadable.
  const prompt = ask.prompt.slice(0, LONGEST_PROMPT).replace(/[\uD800-\uDBFF]$/, '')
  const askedRoles = ask.attachments.map(({ role, slot }) => role ?? slotRole(part, slot, model))
  const { shape, roles, ...run } = shapeRun(task, model, {
    wish: ask.params,
    prompt,
    attached,
    askedRoles,
  })
  const words = prompt.trim() || (strict ? '' : 'a prompt')
  const refused = definitionProblem(model, taskId, {
    params: run.params,
    prompt: words,
    facts: attached,
    roles,
  })
  const prepared = await routed(
    {
      ...run,
      part,
      task,
      model,
      chosen,
      prompt,
      changed: [...run.changed, ...leftOut(ask, { part, task, model, items: run.items })],
      refs: ask.attachments.map((attachment, at) => present({ ...attachment, role: roles[at] })),
      upload: sendsFiles(model, ask.attachments, attached, roles),
      // What is missing says more than that it doesn’t go together.
      refused: refused && (run.problems[0]?.message ?? refused),
    },
    strict,
    { facts: attached, roles, want: ask.via, quick },
  )
  if (strict) mustBeSendable(prepared, shape)
  return prepared
}

export function refuseTooMany(attached: readonly unknown[]) {
  if (attached.length > MOST_ATTACHMENTS) {
    throw badInput(`Attach at most ${MOST_ATTACHMENTS} things.`)
  }
}

/** Judged once the service is settled: what one of two refuses, the other may take. */
function mustBeSendable(
  { part, model, task, params, items, refused, upload }: PreparedRequest,
  shape: RunShape,
) {
  try {
    validate(model, task.id, params, shape)
  } catch (error) {
    throw error instanceof RequestError ? badInput(error.message) : error
  }
  const problem = missingInputs(part, items) ?? refused
  if (problem) throw badInput(problem)
  if (upload && !mockMode() && !uploadsReady()) {
    throw blocked(UPLOADS_MISSING, 'Add your bucket, then send it again.')
  }
}
