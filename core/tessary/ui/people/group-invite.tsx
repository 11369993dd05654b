import { Face } from '#packages/parts/src/message/index.ts'
import { Press, Pulse } from '#packages/ui'
import { momentWords } from '../moment-words.ts'
import { Page } from '../page.tsx'
import { HOME } from '../places.ts'
import { type Group, pressesOf, useTessary } from '../views.ts'
import { nameOf } from './talks.ts'

/** A group that a friend asks the person into. */
export function GroupInvite({ group, go }: { group: Group; go(route: string): void }) {
  const press = pressesOf(useTessary())
  const { id, name, invite, members, state } = group
  const by = invite ? nameOf({ handle: invite.by, name: invite.name }) : 'Somebody'
  return (
    <Page>
      <h2 className="tessary-title">
        {by} asks you into {name}
      </h2>
      <ul className="tessary-people">
        {members.map((member) => (
          <li key={member.handle}>
            <Face name={nameOf(member)} pic={member.pic} size={20} />
            {nameOf(member)}
          </li>
        ))}
      </ul>
      {state === 'joining' ? (
        <Pulse>
          {invite?.on ? `${by}’s computer signs you in` : `Waiting until ${by}’s computer is on`}
        </Pulse>
      ) : (
        <>
          <p className="tessary-quiet">
            Asked {invite && momentWords(invite.at)}. Nothing of yours goes to it until you join.
          </p>
          <div className="tessary-row">
            <Press kind="go" label="Join" onPress={() => press(['groups', id, 'join'])} />
            <Press
              kind="quiet"
              label="Not now"
              onPress={async () => {
                await press(['groups', id, 'not-now'])
                go(HOME)
              }}
            />
          </div>
        </>
      )}
    </Page>
  )
}
