import { useState } from 'react'
import { inWords } from '#packages/contracts'
import { Card, Dialog, Press, read, routeOf } from '#packages/ui'
import type { MadeInvite } from '../../engine/friends/invites/made.ts'
import { momentWords } from '../moment-words.ts'
import { type Invite, pressesOf, type TessaryView, useTessary } from '../views.ts'
import { ShownInvite } from './shown-invite.tsx'
import { SurePress } from './sure-press.tsx'
import { whoIn } from './who.ts'

/** The invites that are still open, each for any number of people. */
export function Invites({ view }: { view: TessaryView }) {
  const press = pressesOf(useTessary())
  const [shown, setShown] = useState<MadeInvite>()
  const { invites } = view
  if (invites.length === 0) return
  const who = whoIn(view)

  function about({ made, group, by }: Invite): string {
    const into = group && ` into ${group.name || 'a group'}`
    const names = inWords(by.map(({ handle }) => who(handle).name))
    return `Made ${momentWords(made)}${into ?? ''}. ${names ? `${names} accepted it.` : 'Nobody accepted it yet.'}`
  }
  return (
    <Card title="Open invites">
      <ul className="tessary-invites">
        {invites.map((invite) => (
          <li key={invite.id}>
            <span>{about(invite)}</span>
            <Press
              kind="sm"
              label="Show"
              onPress={async () => {
                const path = `/tessary/invites/${routeOf(invite.id)}`
                setShown((await read<{ made: MadeInvite }>(path)).made)
              }}
            />
            <SurePress
              label="Cancel"
              title="Cancel this invite?"
              yes="Cancel it"
              onYes={() => press(['invites', invite.id, 'cancel'])}
            >
              Its link opens nothing any more. Whoever accepted it stays your friend.
            </SurePress>
          </li>
        ))}
      </ul>
      {shown && (
        <Dialog title="Invite" wide onClose={() => setShown(undefined)}>
          <ShownInvite made={shown} />
        </Dialog>
      )}
    </Card>
  )
}
