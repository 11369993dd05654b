import { useEffect } from 'react'
import { count } from '#packages/contracts'
import { Face } from '#packages/parts/src/message/index.ts'
import { Failed, Head, Label, List, Row, request, Toggle, usePress, when } from '#packages/ui'
import { dayWords } from '../day-words.ts'
import { Page } from '../page.tsx'
import { Offline } from '../people/offline.tsx'
import { friendLine, nameOf } from '../people/talks.ts'
import { placeOfTab } from '../places.ts'
import { type Friend, pressesOf, type TessaryView, useTessary } from '../views.ts'
import { WaterMap } from './water-map.tsx'

/** Everybody on the person’s water: as a map, and as a list. */
export function WaterPage({ view, go }: { view: TessaryView; go(route: string): void }) {
  const { friends, handle, receipts } = view
  const pressTessary = pressesOf(useTessary())
  const { press, busy, problem } = usePress()
  useLeftSeen(friends.some(({ left }) => left))
  return (
    <Page kind="water">
      <Head title="Your water">
        <Offline view={view} />@{handle}
      </Head>
      <WaterMap view={view} go={go} />
      {friends.length > 0 && (
        <>
          <section>
            <Label aside={friends.length}>Friends</Label>
            <List label="Friends">
              {friends.map((friend) => (
                <Row
                  key={friend.handle}
                  title={nameOf(friend)}
                  line={aboutFriend(friend)}
                  mark={
                    <span className={friend.on ? 'tessary-face on' : 'tessary-face'}>
                      <Face name={nameOf(friend)} pic={friend.pic} size={24} />
                    </span>
                  }
                  note={friend.on ? 'on now' : friend.seen !== undefined && when(friend.seen)}
                  onClick={() => go(placeOfTab(`friend:${friend.handle}`))}
                />
              ))}
            </List>
          </section>
          <section>
            <Toggle
              label="Read receipts"
              line="Friends see when you have read their messages."
              on={receipts}
              free={!busy}
              onChange={(on) => press(() => pressTessary(['settings'], { receipts: on }))}
            />
            <Failed problem={problem} />
          </section>
        </>
      )}
    </Page>
  )
}

function aboutFriend(friend: Friend): string {
  const { name, handle, since, together, compare } = friend
  const facts = [
    name && `@${handle}`,
    friendLine(friend) ?? `friends since ${dayWords(since)}`,
    together > 0 && `together in ${count(together, 'group')}`,
    compare.compared && 'keys compared',
  ]
  return facts.filter(Boolean).join(' · ')
}

/** Whoever left is shown once: their island goes after the person saw it. */
function useLeftSeen(hasLeft: boolean) {
  useEffect(() => {
    if (!hasLeft) return
    return () => void request('POST', '/tessary/opened').catch(() => {})
  }, [hasLeft])
}
