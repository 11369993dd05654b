import { useState } from 'react'
import { Btn, Failed, Field, Head, usePress } from '#packages/ui'
import { Page } from '../page.tsx'
import { ADD, placeOfTab } from '../places.ts'
import { pressesOf, type TessaryView, useTessary } from '../views.ts'
import { PickFriends } from './pick-friends.tsx'

/** A group of friends, of which each becomes a member by their own yes. */
export function NewGroup({ view, go }: { view: TessaryView; go(route: string): void }) {
  const press = pressesOf(useTessary())
  const making = usePress()
  const [name, setName] = useState('')
  const [members, setMembers] = useState<string[]>([])
  const friends = view.friends.filter(({ state }) => state === 'pinned')

  async function make() {
    const { made } = await press<{ made: string }>(['groups'], { name, members })
    go(placeOfTab(`group:${made}`))
  }
  return (
    <Page>
      <Head title="New group" />
      <Field
        label="Name"
        value={name}
        placeholder="Allotment"
        line="Without one it is called by who is in it."
        onChange={setName}
      />
      {friends.length > 0 ? (
        <PickFriends label="Who is asked" friends={friends} picked={members} onPick={setMembers} />
      ) : (
        <p className="tessary-quiet">
          A group asks in friends, and you have none here yet.{' '}
          <a href={`#/tessary/${ADD}`}>Add a friend</a>
        </p>
      )}
      <div className="tessary-row">
        <Btn kind="go" on={!making.busy} onClick={() => making.press(make)}>
          Make the group
        </Btn>
      </div>
      <Failed problem={making.problem} />
    </Page>
  )
}
