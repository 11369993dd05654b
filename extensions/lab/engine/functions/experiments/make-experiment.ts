import { closedAnswer } from '#packages/asks'
import {
  type By,
  badInput,
  type FunctionContext,
  type FunctionResult,
  line,
  present,
  usd,
} from '#packages/contracts'
import { refusalOf, stoppedRefusal } from '../../asks/refusals.ts'
import { sideOfCaller } from '../../asks/turn-of-call.ts'
import { titleOf } from '../../places/question.ts'
import { changed } from '../../state/changed.ts'
import { hashOfTab } from '../../tabs/address.ts'
import { sideOf } from '../../tabs/side-of.ts'
import { takeSide } from '../../tabs/sides.ts'
import { runTask } from '../../tasks/run-task.ts'
import { startTask } from '../../tasks/start-task.ts'
import { turnCost } from '../../turns/turn-cost.ts'

interface ExperimentInput {
  at?: string
  goal?: string
  by?: By
}

/** Makes an experiment of the chat beside a tab, which stays there; with a goal its agent begins on it. */
export async function runMakeExperiment(
  { at: address, goal: words = '', by }: ExperimentInput,
  ctx: FunctionContext,
): Promise<FunctionResult> {
  const tab = address ?? sideOfCaller(ctx)
  if (tab === undefined) {
    throw badInput(
      'Say which tab’s chat to take: `at`, a tab’s address (tool:<id>, file:documents/…).',
    )
  }
  const { at, name } = sideOf(tab)
  const goal = words.trim()
  const refusal = await askToTake(name, present({ goal, by }), ctx)
  if (refusal) return refusal

  const { experiment, title } = await takeSide(at)
  changed('offload', `${experiment} ${at}`)
  const open = hashOfTab(experiment)
  const data = { experiment, title, at }
  const summary = `Took the chat to “${title}”`
  if (!goal) return { summary, open, data }

  const failed = 'lab.make_experiment: the turn failed'
  const task = startTask(ctx, { title: titleOf(goal), open, failed }, (task) =>
    runTask(present({ ctx, task, experiment, text: goal, by })),
  )
  return { summary: `${summary}; Lab is on it there`, task, open, data }
}

async function askToTake(
  name: string,
  { goal, by }: { goal: string; by?: By },
  { caller, ask }: FunctionContext,
): Promise<FunctionResult | undefined> {
  if (caller.user) return undefined
  const dollars = goal ? turnCost(by) : undefined
  const starts = goal && ', and its agent starts on it there'
  const price = dollars === undefined ? '' : `: about ${usd(dollars)} a turn`
  const saidNo = 'You said no. The chat stays here.'
  const answer = await ask(
    present({
      title: 'Take this to an experiment?',
      sub: `Lab makes an experiment from the chat beside ${name}${starts}${price}. The chat here stays as it is.`,
      quote: goal ? { who: 'Lab', text: line(goal.split('\n')[0], 200) } : undefined,
      answers: [
        { value: 'yes', label: 'Take it', kind: 'go' as const },
        { value: 'no', label: 'Not now', kind: 'quiet' as const },
      ],
      why: 'Lab asks before an agent makes an experiment, and before a turn there costs anything.',
      saidNo,
    }),
  )
  if (closedAnswer(answer)) return stoppedRefusal()
  const isYes = answer.value === 'yes' || answer.value === 'Take it'
  return isYes ? undefined : refusalOf('Not taken: the person said no.', saidNo)
}
