import { norm } from '../facts/matching.ts'
import { runParts } from '../facts/run-id.ts'
import { isRun, type Reading } from './reading.ts'
import type { LibraryRows } from './rows.ts'
import type { LibraryModel } from './types.ts'

/** "ollama/llama3.2" names a model as a program on this computer does. */
const HERE = /^(ollama|lm-studio|mlx|apple)\/(.+)$/s

/** The model that a said name means: the surest way of naming one is tried first. */
export function resolve(
  said: string,
  rows: LibraryRows,
  reading: Reading,
): LibraryModel | undefined {
  const text = said.trim()
  if (!text) return undefined
  return reading.get(text) ?? ofProvider(text, rows, reading) ?? called(text, reading.all())
}

function ofProvider(text: string, rows: LibraryRows, reading: Reading) {
  const [, program, own] = HERE.exec(text) ?? []
  const parts = program && own ? { provider: program, model: own } : runParts(text)
  if (!parts) return undefined
  const { provider, model } = parts
  const stored = () => rows.listed().find((row) => row.runs.some(isRun(provider, model)))
  return reading.named(provider, model) ?? reading.get(stored()?.id ?? '')
}

function called(text: string, models: LibraryModel[]) {
  const name = norm(text)
  // A name without a letter or digit of ours would equal every other such name.
  if (!name) return undefined
  const same = (other: string) => norm(other) === name
  const exact = models.find(
    (model) => same(model.name) || same(model.id) || same(model.id.replace(/^[^/]*\//, '')),
  )
  if (exact) return exact
  const also = models.filter((model) => model.also?.some(same))
  return also.length === 1 ? also[0] : undefined
}
