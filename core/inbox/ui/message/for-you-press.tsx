import { Failed, MARKS, MarkBtn, say, usePress, useRead } from '#packages/ui'
import type { OrganizeList } from '../../engine/types.ts'
import { pressed } from '../press.ts'
import { changesInbox } from '../views.ts'

/** Puts a message into the person’s own feed, or takes it out. */
export function ForYouPress({ id }: { id: string }) {
  const { view } = useRead<OrganizeList>('/inbox/for-you?limit=200', changesInbox)
  const { press, busy, problem } = usePress()
  const isIn = view?.rows.some((row) => row.id === id) ?? false
  const [name, back] = isIn
    ? ['inbox.remove_foryou', 'inbox.make_foryou']
    : ['inbox.make_foryou', 'inbox.remove_foryou']

  async function change() {
    const { summary } = await pressed(name, { item: id })
    say({ line: summary, undo: () => pressed(back, { item: id }) })
  }
  return (
    <>
      <MarkBtn
        mark={MARKS.PIN}
        label={isIn ? 'Take out of For You' : 'Put in For You'}
        pressed={isIn}
        on={!busy && view !== undefined}
        onClick={() => press(change)}
      />
      <Failed problem={problem} />
    </>
  )
}
