import { dataNames, modelNames } from '../places/shelves.ts'
import { dataOrigins, modelCards } from '../shelf/shelf-cards.ts'
import { lab } from '../state/lab.ts'
import type { PullPlan } from '../types/pulls.ts'
import { goingPulls } from './going-pulls.ts'
import { halfData } from './half-data.ts'

type Pulled = Pick<PullPlan, 'kind' | 'from' | 'id'>

/** Letters of a name, which leaves room for a number. */
const MOST_NAME = 110

/** The thing as it stands on its shelf. */
export function onShelf({ kind, from, id }: Pulled): PullPlan['already'] {
  const { root } = lab()
  const begins = `${id} is already on the shelf:`
  const ends = 'Use it by its path; nothing to pull.'
  if (kind === 'dataset') {
    const origin = dataOrigins(root).find(
      (one) => one.from.kind === from && one.from.dataset === id,
    )
    if (!origin) return undefined
    const { name } = origin
    return { shelf: 'data', name, line: `${begins} data/${name}. ${ends}` }
  }
  const source = `${from}:${id}`
  const card = modelCards(root).find(
    (one) => one.source === source || one.source.startsWith(`${source}@`),
  )
  if (!card) return undefined
  const { name, path } = card
  const weights = path ? ` (its weights in models/${path})` : ''
  return { shelf: 'models', name, line: `${begins} models/${name}${weights}. ${ends}` }
}

/** A name that nothing on the shelf has, nor will have when the pulls at work have ended. */
export function freeShelfName(kind: PullPlan['kind'], id: string): string {
  const { root } = lab()
  const onTheWay = [...goingPulls().values()].filter(({ plan }) => plan.kind === kind)
  const names = [
    // The Hub’s cache lies there.
    'hf',
    ...(kind === 'model' ? modelNames(root) : dataNames(root)),
    ...onTheWay.map(({ plan }) => plan.shelf),
    ...(kind === 'dataset' ? Object.entries(halfData()) : []).flatMap(([name, half]) =>
      half.id === id ? [] : name,
    ),
  ]
  // On many disks "Tiny" and "tiny" are one folder.
  const before = new Set(names.map((name) => name.toLowerCase()))
  const isFree = (name: string) => !before.has(name.toLowerCase())

  const last = safeShelfName(id.slice(id.lastIndexOf('/') + 1))
  if (isFree(last)) return last
  const whole = safeShelfName(id.replace('/', '--'))
  if (isFree(whole)) return whole
  for (let number = 2; ; number++) {
    const name = `${whole}-${number}`
    if (isFree(name)) return name
  }
}

function safeShelfName(text: string) {
  const name = text.replace(/[^A-Za-z0-9._-]+/g, '-').replace(/^[^A-Za-z0-9]+/, '')
  return name.slice(0, MOST_NAME) || 'unnamed'
}
