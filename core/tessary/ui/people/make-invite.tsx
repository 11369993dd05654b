import { useState } from 'react'
import { Btn, Card, Failed, Field, request, routeOf, Select, usePress } from '#packages/ui'
import type { MadeInvite } from '../../engine/friends/invites/made.ts'
import { type Group, pressesOf, useTessary } from '../views.ts'
import { ShownInvite } from './shown-invite.tsx'

const ALONE = 'alone'
const NEW = 'new'

/** Makes a link for somebody. What it is for can be changed until somebody accepted it. */
export function MakeInvite({ groups, plot }: { groups: readonly Group[]; plot?: number }) {
  const reading = useTessary()
  const press = pressesOf(reading)
  const making = usePress()
  const [into, setInto] = useState(ALONE)
  const [name, setName] = useState('')
  const [made, setMade] = useState<MadeInvite>()

  /** As the engine takes it: no group, a new one by its name, or one that is there. */
  function choiceFor(picked: string, newName = name) {
    if (picked === ALONE) return {}
    return { group: picked === NEW ? { name: newName.trim() } : { id: picked } }
  }
  async function make() {
    const answer = await press<{ made: MadeInvite }>(['invites'], { ...choiceFor(into), plot })
    setMade(answer.made)
  }
  function choose(picked: string, newName?: string) {
    if (!made) return setInto(picked)
    // What is shown is what the link does: it may have been accepted meanwhile.
    making.press(async () => {
      const path = ['invites', made.id, 'choice']
      setMade((await press<{ made: MadeInvite }>(path, choiceFor(picked, newName))).made)
      setInto(picked)
    })
  }
  /** One that never left this page is simply forgotten. */
  async function forget({ id }: MadeInvite) {
    await request('POST', `/tessary/invites/${routeOf(id)}/cancel`)
    setMade(undefined)
    reading.again()
  }

  const isRenamed = into === NEW && made && !made.fixed && (made.group?.name ?? '') !== name.trim()
  const ownGroups = groups.filter(({ state, admin, frozen }) => state === 'in' && admin && !frozen)
  return (
    <Card title="Invite somebody">
      <p className="tessary-quiet">
        Send them a link, or let them scan it. Whoever opens it and says yes is your friend.
      </p>
      {!made?.fixed && (
        <Select
          label="They come"
          value={into}
          options={[
            { value: ALONE, label: 'as a friend' },
            ...ownGroups.map(({ id, name: title }) => ({ value: id, label: `and into ${title}` })),
            { value: NEW, label: 'and into a new group' },
          ]}
          onChange={(picked) => choose(picked)}
        />
      )}
      {into === NEW && !made?.fixed && (
        <Field
          label="The group’s name"
          value={name}
          line="It may have none."
          onChange={setName}
          onEnter={() => choose(NEW, name)}
        />
      )}
      {isRenamed && (
        <div className="tessary-row">
          <Btn kind="sm" on={!making.busy} onClick={() => choose(NEW, name)}>
            Use this name
          </Btn>
        </div>
      )}
      {made ? (
        <>
          <ShownInvite made={made} />
          <div className="tessary-row">
            <Btn kind="quiet sm" on={!making.busy} onClick={() => making.press(() => forget(made))}>
              Cancel this invite
            </Btn>
          </div>
        </>
      ) : (
        <div className="tessary-row">
          <Btn kind="go" on={!making.busy} onClick={() => making.press(make)}>
            Make an invite
          </Btn>
        </div>
      )}
      <Failed problem={making.problem} />
    </Card>
  )
}
