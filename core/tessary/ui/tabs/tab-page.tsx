import { Btn, Empty, Head } from '#packages/ui'
import { ChatPage } from '../chat/chat-page.tsx'
import { GroupInvite } from '../people/group-invite.tsx'
import { KnockPage } from '../people/knock-page.tsx'
import { Offline } from '../people/offline.tsx'
import { nameOf, tabName } from '../people/talks.ts'
import { HOME, placeOfTab } from '../places.ts'
import { chatOf } from '../tab-chat.ts'
import { type TabThing, tabThing } from '../tab-rules.ts'
import type { TessaryView } from '../views.ts'
import { OpenTabs } from './open-tabs.tsx'

interface TabPageProps {
  /** Its address, such as "friend:ada". */
  tab: string
  view: TessaryView
  go(route: string): void
}

/** What a tab names: a chat, somebody who knocks, or a group that asks the person in. */
export function TabPage(props: TabPageProps) {
  const { tab, view } = props
  const thing = tabThing(tab)
  const name = tabName(view, tab)
  return (
    <>
      <Head title={name || 'The Tessary'}>
        <Offline view={view} />
        {thing && <About thing={thing} view={view} />}
      </Head>
      <OpenTabs {...props} />
      {thing && <Thing key={tab} thing={thing} name={name} {...props} />}
    </>
  )
}

function Thing(props: TabPageProps & { thing: TabThing; name: string }) {
  const { thing, name, view, go } = props
  const chat = chatOf(thing)
  if (thing.kind === 'knock') {
    const [knock, ...others] = view.knocks.filter(({ handle }) => handle === thing.handle)
    if (knock) return <KnockPage knocks={[knock, ...others]} go={go} />
    const friend = view.friends.find(({ handle }) => handle === thing.handle)
    if (friend) return <Befriended name={nameOf(friend)} handle={friend.handle} go={go} />
  } else if (thing.kind === 'group') {
    const group = view.groups.find(({ id }) => id === thing.id)
    if (group?.state === 'invited' || group?.state === 'joining') {
      return <GroupInvite group={group} go={go} />
    }
  }
  if (chat && name) return <ChatPage chat={chat} name={name} view={view} />
  return (
    <Empty title="They aren’t here any more.">
      <Btn onClick={() => go(HOME)}>See your people</Btn>
    </Empty>
  )
}

/** The other one saw the same keys too, while this page was open. */
function Befriended(props: { name: string; handle: string; go(route: string): void }) {
  const { name, handle, go } = props
  return (
    <Empty title={`You and ${name} are friends now.`}>
      <Btn onClick={() => go(placeOfTab(`friend:${handle}`))}>Write to {name}</Btn>
    </Empty>
  )
}

/** Quiet words at the Stage’s head. */
function About({ thing, view }: { thing: TabThing; view: TessaryView }) {
  if (thing.kind !== 'friend') return
  const friend = view.friends.find(({ handle }) => handle === thing.handle)
  if (!friend) return
  return (
    <>
      {friend.name && <span>@{friend.handle}</span>}
      {friend.on && friend.state !== 'ended' && <span className="tessary-on">on now</span>}
    </>
  )
}
