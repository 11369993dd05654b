import { join } from 'node:path'
import { present } from '#packages/contracts'
import type { ShelfModel } from '#packages/models'
import { modelsDir } from '../places/folders.ts'
import { lab } from '../state/lab.ts'
import type { ModelCard } from '../types/shelf.ts'
import { modelCards } from './shelf-cards.ts'
import { markOf } from './shelf-words.ts'
import { usedAt } from './used.ts'

/** The models on the shelf as Models shows them. It knows those in Ollama itself. */
export function modelRows(): ShelfModel[] {
  return modelCards(lab().root)
    .filter(({ source }) => !source.startsWith('ollama:'))
    .map(rowOf)
}

function rowOf(card: ModelCard): ShelfModel {
  const { name, source, size, licence, how, path, runner, score, experiment, classifies } = card
  const { kept: day, pulled } = card
  const isYours = card.kind === 'yours'
  const folder = isYours ? name : (path ?? name)
  return present({
    id: `lab:${name}`,
    owner: 'lab',
    name,
    kind: isYours ? 'yours' : 'pulled',
    source,
    size,
    licence,
    how,
    where: join(modelsDir(lab().root), folder),
    mark: markOf(card),
    at: Date.parse(day ?? pulled ?? '') || 0,
    used: usedAt(`model:${name}`),
    runner,
    score,
    experiment,
    classifies,
  })
}
