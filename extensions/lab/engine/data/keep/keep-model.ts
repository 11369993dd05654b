import { statSync } from 'node:fs'
import { basename, join } from 'node:path'
import { badInput, present, whenOf } from '#packages/contracts'
import { folderSize, platformWords } from '#packages/os'
import { readReqs } from '../../bench/requirements.ts'
import { readInPlace } from '../../places/file-in-place.ts'
import { modelsDir } from '../../places/folders.ts'
import { runName } from '../../places/records.ts'
import { pileFor } from '../../places/workspace.ts'
import { joined } from '../../runs/words.ts'
import { register, runnerSpec } from '../../shelf/kept-functions.ts'
import { lab } from '../../state/lab.ts'
import type { KeepAsk, Kept } from '../../types/keep.ts'
import type { ModelCard } from '../../types/shelf.ts'
import { runsThatMade } from '../runs-that-made.ts'
import { refuseFunctionName, snakeName } from './function-name.ts'
import { namedPath, notOwn } from './named-path.ts'
import { newestCard } from './newest-card.ts'
import { moveOnto, refuseShelfName } from './onto-shelf.ts'
import { predictorOf } from './predictor.ts'
import { shelfFileName } from './shelf-file-name.ts'

type How = NonNullable<ModelCard['runs_with']>

/** The ways that a kept model runs. */
export const HOWS: readonly How[] = ['transformers', 'sklearn', 'mlx', 'ollama']

/** Those that the Lab can write a `predict.py` for. */
const WRITTEN: readonly How[] = ['sklearn', 'transformers']

/** A trained model leaves the place for the model shelf, and becomes a function. */
export async function keepModel(experiment: string, ask: KeepAsk): Promise<Kept> {
  const { root } = lab()
  const before = pileFor(experiment)
  const name = ask.name.trim()
  if (!name) throw badInput('Name the model: the name it will have on the shelf and in Models.')
  refuseShelfName(modelsDir(root), name, 'model', 'Name it something else.')
  const how = HOWS.find((way) => way === ask.how)
  if (!how) throw badInput(`Say how ${name} runs: ${HOWS.join(', ')}.`)
  const runner = ask.function?.trim() || `lab.find_${snakeName(name)}`
  refuseFunctionName(runner)
  const weights = weightsPath(before, ask.model ?? '')
  // It may lie among the weights, which go away.
  const own = ownPredictor(before, ask.predict?.trim())
  if (!own && !WRITTEN.includes(how)) {
    throw badInput(
      `Write a predict.py for ${name} first: rows in through lab.input(), rows back through lab.output(rows).`,
      { fix: 'Lab writes one itself only for sklearn and transformers.' },
    )
  }
  const size = await bytesOf(join(before, weights))

  // The place may have got another name meanwhile, and a run have put a link there.
  const pile = pileFor(experiment)
  const source = join(pile, weightsPath(pile, weights))
  const isFolder = statSync(source).isDirectory()
  const path = isFolder ? 'model' : shelfFileName(basename(weights))
  const card = modelCardOf(experiment, pile, { ask, name, how, runner, weights, path, size })
  await moveOnto(modelsDir(root), source, join(name, path), {
    writeCard(folder) {
      folder.writeBytes('predict.py', own ?? predictorOf(card))
      folder.writeJson('card.json', card)
    },
    rest() {
      const spec = runnerSpec(card)
      if (spec) register(spec)
    },
  })
  return {
    kind: 'model',
    name,
    line: joined(`Kept ${name} in Models`, 'yours', card.score),
    function: runner,
    path: `models/${name}`,
  }
}

function weightsPath(pile: string, model: string): string {
  const path = namedPath(pile, model, 'a model')
  // Without it the place is no experiment.
  if (path === 'question.md') throw notOwn(model, 'a model')
  return path
}

/** The place’s program for the model: the one that was named, else its `predict.py`. */
function ownPredictor(pile: string, file?: string): Buffer | undefined {
  if (!file) return readInPlace(pile, 'predict.py')
  const program = readInPlace(pile, namedPath(pile, file, 'a file'))
  if (!program) throw notOwn(file, 'a file')
  return program
}

async function bytesOf(path: string): Promise<number> {
  const entry = statSync(path)
  return entry.isDirectory() ? folderSize(path) : entry.size
}

interface ModelFacts {
  ask: KeepAsk
  name: string
  how: How
  runner: string
  weights: string
  path: string
  size: number
}

function modelCardOf(experiment: string, pile: string, facts: ModelFacts): ModelCard {
  const { ask, name, how, runner, weights, path, size } = facts
  const run = runsThatMade(pile)(weights)
  const last = newestCard(pile, 'model')
  const labels = labelsOf(ask.classifies)
  const task = labels.length > 0 ? 'text-classification' : 'predict'
  const isOnGpu = platformWords().system === 'mac' && how !== 'sklearn' && how !== 'ollama'
  const device = isOnGpu ? 'mps' : 'cpu'
  const needs = readReqs(pile)
  return present({
    name,
    kind: 'yours',
    source: `trained:${experiment}${run === undefined ? '' : `@run ${runName(run)}`}`,
    size,
    how: joined(how, task, device),
    runs_with: how,
    made_by: experiment,
    score: ask.score?.trim() || (last && scoreWords(last.score)),
    kept: whenOf(lab().now(), { day: true }),
    path,
    runner,
    predict: 'predict.py',
    classifies: labels.length > 0 ? labels : undefined,
    experiment,
    run,
    base: ask.base?.trim() || last?.base,
    licence: last?.licence,
    needs: needs.length > 0 ? needs : undefined,
  })
}

function labelsOf(labels: string[] | string = []): string[] {
  const list = typeof labels === 'string' ? labels.split(/[,;\n]/) : labels
  return [...new Set(list.map((label) => label.trim()).filter(Boolean))]
}

/** "97.4% on 1,000 held-out mails"; a number alone says nothing of what it was tried on. */
function scoreWords({ value, of }: { value: number; of: string }): string {
  const share = `${Number((value * 100).toFixed(1))}%`
  return /\p{L}/u.test(of) ? `${share} on ${of}` : share
}
