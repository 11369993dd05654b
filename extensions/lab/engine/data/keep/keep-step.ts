import { basename } from 'node:path'
import { badInput, missing, present, whenOf } from '#packages/contracts'
import { readReqs } from '../../bench/requirements.ts'
import { readInPlace } from '../../places/file-in-place.ts'
import { functionsDir } from '../../places/folders.ts'
import { readRecord, runName } from '../../places/records.ts'
import { functionShelfName } from '../../places/shelves.ts'
import { pileFor } from '../../places/workspace.ts'
import { register, stepSpec } from '../../shelf/kept-functions.ts'
import { lab } from '../../state/lab.ts'
import type { KeepAsk, Kept } from '../../types/keep.ts'
import { runsThatMade } from '../runs-that-made.ts'
import { experimentTitle } from './experiment-title.ts'
import { refuseFunctionName } from './function-name.ts'
import { namedPath } from './named-path.ts'
import { copyOnto, refuseShelfName } from './onto-shelf.ts'
import { shelfFileName } from './shelf-file-name.ts'

/** A Python file of the experiment becomes a function: rows in, rows back. */
export async function keepStep(experiment: string, ask: KeepAsk): Promise<Kept> {
  const { root } = lab()
  const pile = pileFor(experiment)
  const name = ask.name.trim()
  refuseFunctionName(name)
  const folder = functionShelfName(name)
  refuseShelfName(functionsDir(root), folder, 'function')

  const { path, run, args } = keptStep(pile, ask.step ?? '')
  const file = shelfFileName(basename(path))
  const takes = ask.takes?.trim() || 'rows, as JSON'
  const gives = ask.gives?.trim() || 'rows'
  const needs = readReqs(pile)
  const card = present({
    name,
    says:
      ask.says?.trim() ||
      `Runs ${basename(path)} from the experiment “${experimentTitle(experiment, pile)}” on Lab’s bench: takes ${takes}; gives ${gives}`,
    takes,
    gives,
    file,
    args: args?.length ? args : undefined,
    experiment,
    run,
    needs: needs.length > 0 ? needs : undefined,
    kept: whenOf(lab().now(), { day: true }),
  })
  await copyOnto(
    functionsDir(root),
    folder,
    { pile, path, name: file },
    {
      writeCard: (folder) => folder.writeJson('card.json', card),
      rest: () => register(stepSpec(card)),
    },
  )
  return {
    kind: 'function',
    name,
    line: `Kept ${name} as a function · runs ${basename(path)} on the bench`,
    function: name,
    path: `functions/${folder}`,
  }
}

/** The step’s file, with what its run was given when a run is named. */
function keptStep(pile: string, step: string | number) {
  const number = /^\d+$/.test(String(step).trim()) ? Number(step) : undefined
  if (number !== undefined) {
    const { file, args } = fileRun(pile, number)
    return { path: stepPath(pile, file), run: number, args }
  }
  const path = stepPath(pile, String(step))
  return { path, run: runsThatMade(pile)(path), args: undefined }
}

function fileRun(pile: string, n: number): { file: string; args?: string[] } {
  const record = readRecord(pile, n)
  if (!record) throw missing(`There is no run ${runName(n)} in this experiment.`)
  const { kind, file, args } = record
  if (kind === 'file' && file) return present({ file, args })
  throw badInput(`Run ${runName(n)} was a ${kind}, not a file.`, {
    fix: 'Write the step as a file, run it, then keep that run.',
  })
}

function stepPath(pile: string, file: string): string {
  const path = namedPath(pile, file, 'a file')
  if (readInPlace(pile, path, 0)) return path
  throw badInput(`${file} is a folder: keep the step’s file.`)
}
