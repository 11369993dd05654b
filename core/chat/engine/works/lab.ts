import { count, usd } from '#packages/contracts'
import { idIn, type Reading, started, type WorkReport } from './reading.ts'

interface Experiment {
  title: string
  who: { words: string } | null
  turn: {
    now?: string
    who?: string
    steps?: { text?: string; state: string }[]
    words?: string
    card?: unknown
    cost?: number
  }
}

const ON_PLAN = 'on your plan'

/** A turn of a Lab experiment. */
export async function labReader({ work, task, card, plain, read }: Reading): Promise<WorkReport> {
  const size = 'an experiment'
  const experiment = started(card, 'experiment') ?? idIn(task?.open, 'lab')
  const report = experiment
    ? await read<Experiment>('lab.read_experiment', { experiment, task: task?.id })
    : undefined
  if (!report) return { work: { size } }

  const { turn = {} } = report
  const steps = (turn.steps ?? []).flatMap(({ text, state }) => (text ? [{ text, state }] : []))
  const done = steps.filter(({ state }) => state === 'done').length
  const cards = steps.filter(({ text }) => text.startsWith('Showed ')).length
  const who = turn.who ?? report.who?.words ?? 'Lab'
  const plan = who.includes(ON_PLAN)
  const cost = turn.cost ?? work.cost
  const working = work.state === 'working'
  const answer = turn.words && plain(turn.words)

  return {
    work: {
      title: report.title || work.title,
      size,
      now: turn.now ?? work.now,
      next: `${count(done, 'step')} done`,
      by: {
        name: who.replace(/^Lab · /, '').split(' · ')[0] || 'Lab',
        tier: plan ? ON_PLAN : labPrice(cost, working),
      },
      cost: plan ? 0 : cost,
      stage: {
        app: 'lab',
        steps: steps.map(({ text, state }, at) => ({ key: `s${at}`, text: plain(text), state })),
        card: turn.card ? turn.card : undefined,
        answer: answer || undefined,
      },
      sofar:
        cards > 0
          ? { mark: cards, text: count(cards, 'card') }
          : { mark: done, text: `${count(done, 'step')} done` },
      result: cards > 0 ? count(cards, 'card') : answer ? 'Answered' : count(steps.length, 'step'),
      line: work.state === 'failed' ? task?.summary || 'Lab couldn’t finish.' : undefined,
    },
  }
}

function labPrice(cost: number | undefined, working: boolean) {
  if (cost) return working ? `${usd(cost)} so far` : usd(cost)
  return working ? 'nothing spent yet' : '$0'
}
