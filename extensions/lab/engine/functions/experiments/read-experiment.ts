import { missing, present } from '#packages/contracts'
import { pillOf } from '../../calls/who.ts'
import { readCard } from '../../cards/cards.ts'
import { keptOf } from '../../data/keep/kept-of.ts'
import { keysOf } from '../../fence/keys.ts'
import { experimentRow } from '../../places/experiment-row.ts'
import { readQuestion } from '../../places/question.ts'
import { resultsOf } from '../../places/results.ts'
import { pileFor } from '../../places/workspace.ts'
import { lab } from '../../state/lab.ts'
import { turnOf } from '../../state/live-turns.ts'
import { threadOf } from '../../thread/thread-view.ts'
import { experimentCard } from '../../views/home-cards.ts'
import { listedRuns } from './listed-runs.ts'
import { stepWords } from './step-words.ts'

/** All that an agent is told of an experiment; with a task, also how that one’s turn is getting on. */
export function readExperiment(experiment: string, task?: string) {
  const pile = pileFor(experiment)
  const { root, h } = lab()
  const row = h.index.lab_experiments.get(experiment) ?? experimentRow(root, experiment)
  const question = readQuestion(pile)
  if (!row || !question) throw missing(`There is no experiment called “${experiment}”.`)
  const pill = pillOf(experiment)
  const cards = resultsOf(pile)
  const last = cards.at(-1)
  return present({
    experiment,
    title: row.title,
    question: question.text,
    data: question.data,
    made: row.made,
    last: row.last,
    forked_from: question.forkedFrom,
    who: pill ? { by: pill.by, words: pill.words } : null,
    spent: experimentCard(row).spent,
    cards: cards.map(({ n, kind, title }) => ({ n, kind, title })),
    last_card: last && readCard(pile, `results/${last.n}/result.json`),
    runs: listedRuns(experiment, pile),
    keys: keysOf(experiment).map(({ name, about, site }) => present({ name, about, site })),
    kept: keptOf(experiment),
    turn: task === undefined ? undefined : turnOfTask(experiment, task),
  })
}

function turnOfTask(experiment: string, id: string) {
  const { tasks, runs } = lab().e
  const task = tasks.get(id)
  const live = turnOf(experiment)
  const turns = threadOf(experiment).items.filter((item) => item.kind === 'turn')
  const turn =
    turns.find((one) => one.task === id) ??
    (live?.task === id ? turns.find(({ n }) => n === live.n) : undefined)
  if (!task || !turn) return undefined
  const { n, who, steps, end } = turn
  const running = live?.task === id ? runs.costOf(live.run) : undefined
  return present({
    task: id,
    n,
    state: task.state,
    now: task.now,
    who,
    steps: steps.flatMap((step) => stepWords(step) ?? []),
    words: steps.findLast((step) => step.kind === 'words')?.text,
    card: steps.findLast((step) => step.kind === 'card')?.card,
    cost: end?.dollars ?? running ?? 0,
    end,
  })
}
