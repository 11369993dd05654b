import './inbox.css'
import { useEffect } from 'react'
import { Btn, Empty, type OwnScreenProps, partsOf } from '#packages/ui'
import { AskPage } from './ask-page.tsx'
import { Automations } from './automations/automations.tsx'
import { OpenAutomation } from './automations/open-automation.tsx'
import { ForYou } from './for-you/for-you.tsx'
import { rememberList } from './last-list.ts'
import { Everything } from './lists/everything.tsx'
import { NewList } from './lists/new-list.tsx'
import { OpenItem } from './message/open-item.tsx'
import { Notifications } from './notifications/notifications.tsx'
import { AUTOMATIONS, NEW } from './places.ts'
import { Sources } from './sources/sources.tsx'

export { InboxShelf as Shelf } from './shelf/inbox-shelf.tsx'
export { InboxSide as Side } from './side/inbox-side.tsx'

const LISTS = new Set(['', NEW, 'label', 'everything', 'notifications'])

/** For You, another list, or one message: "item/<id>", "items/<id>". */
export default function Inbox({ route, go }: OwnScreenProps) {
  const [first = '', second, third] = partsOf(route)
  useEffect(() => {
    if (LISTS.has(first)) rememberList(route)
  }, [first, route])

  if (first === '') return <ForYou go={go} />
  if (first === NEW) return <NewList key={route} origin={second} go={go} />
  if (first === 'label' && second) {
    return <NewList key={route} label={second} section={third} go={go} />
  }
  if (first === 'everything') return <Everything />
  if (first === 'notifications') return <Notifications />
  if (first === AUTOMATIONS && second) return <OpenAutomation key={second} id={second} go={go} />
  if (first === AUTOMATIONS) return <Automations go={go} />
  if (first === 'sources') return <Sources />
  if ((first === 'item' || first === 'items') && second) {
    return <OpenItem key={second} id={second} go={go} />
  }
  if (first === 'ask' && second) return <AskPage key={second} id={second} go={go} />
  return (
    <Empty title="There is nothing at this place.">
      <Btn onClick={() => go('')}>Go to For You</Btn>
    </Empty>
  )
}
