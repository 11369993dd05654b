import { z } from 'zod'
import { isRecord } from '#packages/contracts'
import { type ExtractKind, type NodeOf, own } from '../graph.ts'

/*
 * What an extract step asks for. Its model was made to name the entities of a text and answers so
 * now and then, whatever the schema; such answers are read rather than asked for again.
 */

type Fields = NodeOf<'extract'>['fields']

const KIND_WORDS: Record<ExtractKind, string> = {
  text: 'text',
  number: 'a number',
  time: 'a time, written as ISO 8601',
  list: 'a list of texts',
}

const KINDS: Record<ExtractKind, () => z.ZodType> = {
  text: z.string,
  number: z.number,
  time: z.string,
  list: () => z.array(z.string()),
}

/** An object with every field, each its kind or null. */
export function extractSchema(fields: Fields): z.ZodType<Record<string, unknown>> {
  const shape = Object.entries(fields).map(([name, { says, kind }]) => {
    const what = says.replace(/(?<![.\s])[.\s]+$/, '')
    const words = `${what} (${KIND_WORDS[kind]}). Null when the message doesn’t say it.`
    return [name, KINDS[kind]().nullable().describe(words)] as const
  })
  return z.preprocess(
    (answer) => loosened(fromEntities(answer, Object.keys(fields)), fields),
    z.object(Object.fromEntries(shape)),
  )
}

function loosened(answer: unknown, fields: Fields): unknown {
  if (!isRecord(answer)) return answer
  return Object.fromEntries(
    Object.entries(fields).map(([name, { kind }]) => [
      name,
      loosenedValue(own(answer, name), kind),
    ]),
  )
}

function loosenedValue(given: unknown, kind: ExtractKind): unknown {
  const value = isRecord(given) && 'value' in given ? given.value : given
  if (value === undefined || value === null) return null
  if (typeof value === 'string') {
    const text = value.trim()
    if (text === '') return null
    if (kind === 'list') return [value]
    return kind === 'number' && Number.isFinite(Number(text)) ? Number(text) : value
  }
  const isText = kind === 'text' || kind === 'time'
  return isText && typeof value === 'number' ? String(value) : value
}

/** The fields of an answer that lists entities: of each type the one it is surest of. */
function fromEntities(answer: unknown, names: readonly string[]): unknown {
  const holdsAny = (record: object) => names.some((name) => Object.hasOwn(record, name))
  if (!isRecord(answer) || !Array.isArray(answer.entities) || holdsAny(answer)) return answer
  const { structured_result: structured } = answer
  if (isRecord(structured) && holdsAny(structured)) return structured

  const surest = new Map<string, { text: string; confidence: number }>()
  for (const entity of answer.entities as unknown[]) {
    if (!isRecord(entity)) continue
    const { text, type, confidence: said } = entity
    if (typeof text !== 'string' || typeof type !== 'string') continue
    const confidence = typeof said === 'number' ? said : 0
    const best = surest.get(type)
    if (!best || confidence > best.confidence) surest.set(type, { text, confidence })
  }
  return Object.fromEntries(names.map((name) => [name, surest.get(name)?.text ?? null]))
}
