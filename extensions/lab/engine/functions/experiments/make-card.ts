import { basename } from 'node:path/posix'
import {
  badInput,
  type FunctionContext,
  type FunctionResult,
  missing,
  present,
} from '#packages/contracts'
import { fileCardOf, filesOfCard, showFile } from '../../cards/shown-files.ts'
import { inPlace } from '../../places/paths.ts'
import { recordsOf } from '../../places/records.ts'
import { pileFor } from '../../places/workspace.ts'
import { changed } from '../../state/changed.ts'
import { lab } from '../../state/lab.ts'
import { turnOf } from '../../state/live-turns.ts'
import { stepMarker } from '../step-marker.ts'
import { experimentOf } from '../whose-call.ts'

interface CardInput {
  experiment?: string
  path: string
  title?: string
}

/** Shows a file of an experiment’s place as a card in its chat. */
export function runMakeCard(
  { experiment, path, title }: CardInput,
  ctx: FunctionContext,
): FunctionResult {
  const line = 'A card goes in an experiment’s chat: name the experiment.'
  const id = experimentOf(ctx, experiment, line)
  const { root, now } = lab()
  const pile = pileFor(id)
  const file = inPlace(root, id, path)
  if (!file) throw badInput(`${path} isn’t a file of the experiment’s place.`)
  const { rel, home } = file
  const name = title?.trim() || basename(rel)
  const answer = fileCardOf(pile, rel, name)
  if (!answer.ok) {
    throw missing(
      `There’s no card for ${rel}: ${answer.line}`,
      'Write the file first, then show it.',
    )
  }

  const { kind } = answer.card
  const source = makerOf(pile, rel)
  const n = showFile(id, pile, { path: rel, title: name, kind, at: now(), ...source })
  stepMarker(id)('lab.card', name, { n, path: rel, kind, file: true })
  const turn = turnOf(id)
  if (turn) turn.lastCard = { n, kind, title: name }
  changed('thread', id, true)
  return { summary: `Showed ${name}`, data: { path: home, kind, title: name, n } }
}

/** The program that wrote the file last, or a chart’s data, with its run. */
function makerOf(pile: string, path: string): { made_by?: string; run?: number } {
  const shownFiles = filesOfCard(pile, path)
  const record = recordsOf(pile).findLast(
    ({ kind, file, changed }) =>
      kind === 'file' && file && shownFiles.some((one) => changed.includes(one)),
  )
  return record ? present({ made_by: record.file, run: record.n }) : {}
}
