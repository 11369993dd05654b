import { draftUnder } from '#packages/parts/src/chat/index.ts'
import type { DesignDetail } from '../engine/types/views.ts'
import type { WhoPick } from '../engine/types/who.ts'
import { setShared, useShared } from './shared.ts'
import { whoList, whoOf } from './who-list.ts'

const keyOf = (design: string) => `${design} who`

/**
 * Who draws for a design: whom the person picked last, in whichever of its composers, else who drew
 * it last. Presses that have something drawn go by it too.
 */
export function useWho({ id, choices, drawnBy }: Pick<DesignDetail, 'id' | 'choices' | 'drawnBy'>) {
  const [picked] = useShared<Partial<WhoPick>>(keyOf(id))
  const rows = choices.groups.flatMap((group) => group.rows)
  const rowOf = (pick?: Partial<WhoPick>) =>
    rows.find(({ by, model, off }) => by === pick?.drawnBy && model === pick?.model && !off)
  const who = picked && rowOf(picked) ? (picked as WhoPick) : drawnBy
  return {
    models: whoList(choices, who),
    /** Undefined when nobody can draw. */
    who: who.model ? who : undefined,
    /** With its price: "tiny · free". */
    words: rowOf(who)?.pill,
    /** For the composer whose words are kept under `keep`: its own pick would hide the others’. */
    pickFrom: (keep: string) => (by: { model: string }) => {
      keepWho(id, whoOf(by))
      draftUnder(keep).change({ by: undefined })
    },
  }
}

export function keepWho(design: string, who?: Partial<WhoPick>) {
  setShared(keyOf(design), who)
}
