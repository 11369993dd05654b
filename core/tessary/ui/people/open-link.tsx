import { useEffect, useState } from 'react'
import type { Ask } from '#packages/contracts'
import {
  AskCard,
  Btn,
  Card,
  dropGotLink,
  Failed,
  Field,
  read,
  routeOf,
  useGotLink,
  usePress,
} from '#packages/ui'
import type { openProfile } from '../../engine/friends/knocks/knock-on.ts'
import type { OpenedInvite } from '../../engine/friends/opening/open-link.ts'
import { placeOfTab } from '../places.ts'
import { pressesOf, useTessary } from '../views.ts'
import { LooksLike } from './knock-page.tsx'

type Profile = Awaited<ReturnType<typeof openProfile>>

/** A link that the person got: an invite to answer, or a profile to knock at. */
export function OpenLink({ go }: { go(route: string): void }) {
  const press = pressesOf(useTessary())
  const opening = usePress()
  const [link, setLink] = useState('')
  const [answered, setAnswered] = useState<{ link: string; ask?: Ask; profile?: Profile }>()
  // Another link may stand there by the time that the answer comes.
  const { ask, profile } = answered?.link === link ? answered : {}
  const gotLink = useGotLink()

  useEffect(() => {
    if (!gotLink) return
    setLink(gotLink)
    dropGotLink()
  }, [gotLink])

  async function open() {
    const answer = await press<{ opened?: OpenedInvite; knock?: Profile }>(['friends', 'open'], {
      link,
    })
    const { opened, knock } = answer
    const newAsk = opened && (await read<Ask>(`/asks/${routeOf(opened.ask)}`))
    setAnswered({ link, ask: newAsk, profile: knock })
  }
  const confirm = () => link.trim() && opening.press(open)

  return (
    <Card title="Open a link that you got">
      <div className="tessary-open">
        <Field value={link} placeholder="Their link" onChange={setLink} onEnter={confirm} />
        <Btn on={!opening.busy && link.trim() !== ''} onClick={confirm}>
          Open
        </Btn>
      </div>
      <Failed problem={opening.problem} />
      {ask && (
        <AskCard
          key={ask.id}
          ask={ask}
          onAnswered={({ answer, face }) => {
            const handle = face?.handle
            if (answer?.value === 'yes' && handle) go(placeOfTab(`friend:${handle}`))
          }}
        />
      )}
      {profile && <Knock key={profile.link} profile={profile} go={go} />}
    </Card>
  )
}

function Knock({ profile, go }: { profile: Profile; go(route: string): void }) {
  const { link, handle, like } = profile
  const press = pressesOf(useTessary())
  const knocking = usePress()
  const [line, setLine] = useState('')
  async function knock() {
    await press(['friends', 'knock'], { link, line })
    go(placeOfTab(`knock:${handle}`))
  }
  const confirm = () => line.trim() && knocking.press(knock)
  return (
    <>
      {like && <LooksLike handle={handle} like={like} />}
      <Field
        label={`A line for @${handle}`}
        value={line}
        placeholder="We met at the allotment"
        line="It is all that they see of you, beside your name."
        onChange={setLine}
        onEnter={confirm}
      />
      <div className="tessary-row">
        <Btn kind="go" on={!knocking.busy && line.trim() !== ''} onClick={confirm}>
          Knock
        </Btn>
      </div>
      <Failed problem={knocking.problem} />
    </>
  )
}
