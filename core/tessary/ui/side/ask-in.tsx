import { useState } from 'react'
import { Btn, Dialog, Failed, usePress } from '#packages/ui'
import { PickFriends } from '../people/pick-friends.tsx'
import type { Group, PressTessary, TessaryView } from '../views.ts'

/** Asks friends into a group who aren’t in it. */
export function AskIn(props: {
  group: Group
  view: TessaryView
  press: PressTessary
  onClose(): void
}) {
  const { group, view, press, onClose } = props
  const asking = usePress()
  const [handles, setHandles] = useState<string[]>([])
  const there = new Set([...group.members, ...(group.asked ?? [])].map(({ handle }) => handle))
  const friends = view.friends.filter(
    ({ handle, state }) => state === 'pinned' && !there.has(handle),
  )
  async function ask() {
    await press(['groups', group.id, 'invite'], { handles })
    onClose()
  }
  return (
    <Dialog
      title={`Ask somebody into ${group.name}`}
      onClose={onClose}
      foot={
        <Btn kind="go" on={!asking.busy && handles.length > 0} onClick={() => asking.press(ask)}>
          Ask them in
        </Btn>
      }
    >
      {friends.length > 0 ? (
        <PickFriends label="Friends" friends={friends} picked={handles} onPick={setHandles} />
      ) : (
        <p className="tessary-plain">All your friends are in it or were asked.</p>
      )}
      <Failed problem={asking.problem} />
    </Dialog>
  )
}
