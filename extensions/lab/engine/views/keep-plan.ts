import { statSync } from 'node:fs'
import { basename, extname, join } from 'node:path'
import { present } from '#packages/contracts'
import { experimentTitle } from '../data/keep/experiment-title.ts'
import { snakeName } from '../data/keep/function-name.ts'
import { keptOf } from '../data/keep/kept-of.ts'
import { namedPath } from '../data/keep/named-path.ts'
import { newestCard } from '../data/keep/newest-card.ts'
import { weightsIn } from '../data/keep/weights-in.ts'
import { recordsOf } from '../places/records.ts'
import { pileFor } from '../places/workspace.ts'
import type { KeepPlan } from '../types/views.ts'
import { keepTables } from './keep-tables.ts'
import { shelfSlug } from './shelf-slug.ts'

/** What there is to keep of an experiment, and under which names. Throws 404. */
export async function keepPlanOf(experiment: string): Promise<KeepPlan> {
  const pile = pileFor(experiment)
  const onShelves = keptOf(experiment)
  const model = await modelIn(pile)
  const tables = await keepTables(pile, onShelves)
  return present({
    experiment,
    title: experimentTitle(experiment, pile),
    kept: onShelves,
    model,
    step: stepIn(pile),
    tables,
    table: tables[0],
  })
}

async function modelIn(pile: string): Promise<KeepPlan['model']> {
  const card = newestCard(pile, 'model')
  if (!card) return undefined
  const own = card.path === undefined ? undefined : weightsAt(pile, card.path)
  const others = own === undefined ? await weightsIn(pile) : []
  const [path = ''] = [own, ...others.map((file) => weightsAt(pile, file))].flatMap(
    (one) => one ?? [],
  )
  const name = shelfSlug(card.name) || 'model'
  return present({
    path,
    name,
    how: howItRuns(pile, path),
    function: `lab.find_${snakeName(name)}`,
    score: card.score.words.replace(/\*\*|`/g, ''),
    base: card.base,
    size: card.size,
    found: (path !== '' && own === undefined) || undefined,
    none: path === '' ? noWeights(card.path) : undefined,
  })
}

/** The path of weights in the place, of a folder with “/” at its end; undefined when they aren’t there. */
function weightsAt(pile: string, path: string): string | undefined {
  try {
    const rel = namedPath(pile, path, 'a model')
    return statSync(join(pile, rel)).isDirectory() ? `${rel}/` : rel
  } catch {
    return undefined
  }
}

function howItRuns(pile: string, path: string): NonNullable<KeepPlan['model']>['how'] {
  const holds = (name: string) => statSync(join(pile, path, name), { throwIfNoEntry: false })
  if (path === '') return 'transformers'
  if (!path.endsWith('/'))
    return /\.(?:joblib|pkl|pickle)$/i.test(path) ? 'sklearn' : 'transformers'
  if (holds('config.json')) return 'transformers'
  return holds('weights.npz') || holds('adapters.safetensors') ? 'mlx' : 'transformers'
}

function noWeights(path: string | undefined) {
  const there = path ? ` that are here (${path})` : ''
  return `Its card names no weights${there}, and this experiment holds none: no .joblib, .pkl, .pt or .safetensors file, no folder with a config.json. Ask Lab to save the model first.`
}

/** The run of a prediction file, else the last one of a file. */
function stepIn(pile: string): KeepPlan['step'] {
  const runs = recordsOf(pile).flatMap(({ n, kind, state, file }) =>
    kind === 'file' && state === 'done' && file ? [{ run: n, file }] : [],
  )
  const step = runs.find(({ file }) => /predict/i.test(file)) ?? runs.at(-1)
  if (!step) return undefined
  return {
    ...step,
    name: `lab.make_${snakeName(basename(step.file, extname(step.file)))}`,
    takes: 'rows, as JSON',
    gives: 'rows, as the step writes them',
  }
}
