import type { ModelList } from '#packages/parts/src/chat/index.ts'
import type { WhoChoices, WhoPick } from '../engine/types/who.ts'

/** Helpers and models may have the same name: an id of the pill’s holds both. */
const PARTING = ' '

const idOf = ({ drawnBy, model }: WhoPick) => `${drawnBy}${PARTING}${model}`

/** Who can draw, with the price of each, as the composer’s pill offers them. */
export function whoList({ groups }: WhoChoices, pick: WhoPick): ModelList {
  return {
    groups: groups.map(({ id, label, badge }) => ({
      id,
      label: badge ? `${label} · ${badge}` : label,
    })),
    models: groups.flatMap(({ id: group, rows, helpers = [] }) => [
      ...rows.map(({ by, model, name, logo, price, provider, line, off, default: usual }) => ({
        id: idOf({ drawnBy: by, model }),
        name,
        maker: { id: by, name: provider },
        logo: logo ?? 'generic',
        line: line ?? '',
        efforts: [],
        price,
        group,
        off,
        default: usual,
      })),
      ...helpers
        .filter(({ id, state }) => state !== 'ready' && !rows.some(({ by }) => by === id))
        .map(({ id, name, account, line }) => ({
          id: idOf({ drawnBy: id, model: '' }),
          name,
          maker: { id, name: account },
          logo: id,
          line: '',
          efforts: [],
          price: '',
          group,
          off: line,
        })),
    ]),
    mostUsed: [],
    pick: { model: pick.model ? idOf(pick) : '' },
  }
}

/** Who draws, by an id of that list; nobody when there is none. */
export function whoOf({ model: id }: { model: string }): Partial<WhoPick> | undefined {
  const at = id.indexOf(PARTING)
  const model = id.slice(at + 1)
  if (at < 1) return undefined
  return { drawnBy: id.slice(0, at) as WhoPick['drawnBy'], ...(model && { model }) }
}
