import { present } from '#packages/contracts'
import type { LibraryModel, ShelfRow } from '#packages/models'
import { models } from '../bound.ts'
import { runsHere } from '../cards/runs-here.ts'
import { monthOf } from '../month/month.ts'
import type { MonthUse, ShelfCard } from '../types.ts'

/** The person’s own models, what Lab pulled, and what the programs on this computer hold. */
export function shelfView(month: MonthUse = monthOf()): ShelfCard[] {
  const { shelf, library } = models().core
  const place = ({ kind }: ShelfCard) => (kind === 'yours' ? 0 : kind === 'pulled' ? 1 : 2)
  return [
    ...shelf.all().map(ownCard),
    ...library.all().flatMap((model) => inPrograms(model, month)),
  ].sort((a, b) => place(a) - place(b))
}

/** Its owner says more of it than the shelf knows. */
function ownCard(row: ShelfRow): ShelfCard {
  const { id, name, kind, runner, classifies, score, experiment } = row
  const text = (key: string) => (typeof row[key] === 'string' ? row[key] : undefined)
  const number = (key: string) => (typeof row[key] === 'number' ? row[key] : null)
  const size = number('size')
  return present({
    id,
    name,
    kind,
    mark: text('mark') ?? '',
    source: text('source') ?? '',
    size,
    licence: text('licence') ?? null,
    where: text('where') ?? '',
    used: number('used'),
    ...runsHere(size),
    runner,
    score,
    experiment,
    classifies: classifies?.length ? classifies : undefined,
    use: {
      name: `models/${name}`,
      origin: kind === 'yours' ? 'yours, on Lab’s shelf' : 'Lab’s shelf',
    },
  })
}

function inPrograms(model: LibraryModel, month: MonthUse): ShelfCard[] {
  const { providers } = models().core
  return model.runs.flatMap(({ provider, model: own }) => {
    const kind = providers.get(provider)?.provider
    const words = kind && PROGRAMS[kind]?.(own)
    if (!words) return []
    const { mark, source, where, use } = words
    return {
      id: `${kind}:${own}`,
      name: model.name,
      kind,
      mark,
      source,
      size: null,
      licence: null,
      where,
      used: month.byModel.get(model.id)?.last ?? null,
      ...runsHere(null),
      use,
    }
  })
}

type ProgramWords = Pick<ShelfCard, 'mark' | 'source' | 'where' | 'use'>

/** By provider definition, what is said of a model there. */
const PROGRAMS: Readonly<Record<string, (own: string) => ProgramWords>> = {
  ollama: (own) => ({
    mark: 'In Ollama',
    source: `ollama:${own}`,
    where: 'in Ollama',
    use: { name: `ollama/${own}`, origin: 'Ollama' },
  }),
  mlx: (own) => ({
    mark: 'MLX on this Mac',
    source: own,
    where: own,
    use: { name: own, origin: 'MLX' },
  }),
}
