import { closedAnswer } from '#packages/asks'
import {
  clock,
  type FunctionContext,
  type FunctionResult,
  type Problem,
  present,
  problemOf,
} from '#packages/contracts'
import { outsideAccounts } from '#packages/functions'
import { makeId } from '#packages/store'
import { forWords } from '../../asks/ask-in-turn.ts'
import { boxOf } from '../../asks/boxes.ts'
import { refusalOf, stoppedRefusal } from '../../asks/refusals.ts'
import { runName } from '../../places/records.ts'
import { goingPull } from '../../pulls/going-pulls.ts'
import { landed } from '../../pulls/landed.ts'
import { planPull, planStops, pullBox, pullingLine } from '../../pulls/plan-pull.ts'
import { startPull } from '../../pulls/start-pull.ts'
import { lab } from '../../state/lab.ts'
import { turnOf } from '../../state/live-turns.ts'
import type { CheckedBox } from '../../types/asks.ts'
import type { PullPlan, PullWant } from '../../types/pulls.ts'
import { stepMarker } from '../step-marker.ts'
import { experimentOf, isOwnCall, runByOf } from '../whose-call.ts'

type Mark = ReturnType<typeof stepMarker>

/** Pulls a model or a dataset for an experiment, once the person pressed Pull. */
export async function runAddModel(
  { experiment, ...want }: PullWant & { experiment?: string },
  ctx: FunctionContext,
): Promise<FunctionResult> {
  const id = experimentOf(ctx, experiment, 'A pull is for an experiment: name the experiment.')
  const mark: Mark = isOwnCall(ctx, id) ? stepMarker(id) : () => {}
  const plan = await planPull(want, id).catch(problemOf)
  if (!isPlan(plan)) {
    const line = `Not pulled: ${plan.line}`
    return refusalOf(line, [line, plan.fix].filter(Boolean).join(' '))
  }
  const stop = planStops(plan)
  if (stop) {
    mark('lab.line', stopWords(plan, id, stop), { pull: plan.id })
    return { summary: stop, data: { line: stop, pulled: false } }
  }

  const box = boxOf(id, pullBox(plan))
  if (!box.ok) return refusalOf(`Not asked: ${box.line}`, box.line)
  const answer = await askPull(id, box, ctx, mark)
  if (closedAnswer(answer)) return stoppedRefusal()
  const { label, value } = answer
  if (label !== 'Pull' && value !== 'Pull') {
    const summary = `The person pressed “${label}”: nothing was pulled.`
    return { summary, data: { pulled: false } }
  }
  return beginPull(id, plan, ctx)
}

function isPlan(plan: PullPlan | Problem): plan is PullPlan {
  return 'shelf' in plan
}

/** The same thing may be on its way already, for another experiment. */
function stopWords({ id, pulling }: PullPlan, experiment: string, stop: string): string {
  if (!pulling) return stop
  const whose = pulling.experiment === experiment ? '' : ` of ${pulling.experiment}`
  return `${id} is being pulled already: run ${runName(pulling.n)}${whose}`
}

async function askPull(
  experiment: string,
  { card, facts }: Extract<CheckedBox, { ok: true }>,
  ctx: FunctionContext,
  mark: Mark,
) {
  const ask = makeId('ask-box')
  const { headline, runs, offers } = card
  mark('lab.box', headline, { ask, card })
  const answer = await ctx.ask(
    present({
      id: ask,
      title: headline,
      sub: runs,
      facts,
      answers: offers.map((offer, index) => ({
        value: offer,
        label: offer,
        kind: index === 0 ? ('go' as const) : ('quiet' as const),
      })),
      card,
      for: forWords(experiment),
    }),
  )
  if (closedAnswer(answer)) return answer
  const { label } = answer
  const at = clock(lab().now())
  const pressed = { ...card, pressed: { offer: label, at } }
  mark('lab.box', `You pressed ${label} · ${at}`, { ask, card: pressed, pressed: label })
  return answer
}

function beginPull(experiment: string, plan: PullPlan, ctx: FunctionContext): FunctionResult {
  // It may have been pressed twice, or started elsewhere meanwhile.
  const going = goingPull(plan)
  if (going) {
    return { summary: pullingLine(going, experiment), data: { pulled: false, going: true } }
  }
  const { log } = lab()
  const exchange = turnOf(experiment)?.n
  const { n, done } = outsideAccounts(() => startPull(experiment, plan, runByOf(ctx, experiment)))
  done
    .then((record) => landed(experiment, plan, record, present({ exchange })))
    .catch((error) => log('lab: a pull’s end wasn’t recorded', error))
  const pull = goingPull(plan) ?? { experiment, n, plan, done: 0 }
  return { summary: pullingLine(pull, experiment), data: { pulled: true, run: n } }
}
