import type { ReactNode } from 'react'
import {
  List,
  Loaded,
  Logo,
  MARKS,
  Mark,
  type OwnScreenProps,
  partsOf,
  Row,
  useRead,
} from '#packages/ui'
import { NEW } from '../places.ts'
import { changesInbox, useCounts, useForYou } from '../views.ts'
import { Accounts } from './accounts.tsx'
import { Labels } from './labels.tsx'

/** The Inbox’s lists, its labels, and how its accounts are read. */
export function InboxShelf({ route, go }: OwnScreenProps) {
  const reading = useCounts()
  const { view: forYou } = useForYou()
  const { view: notices } = useRead<{ unread: number }>('/inbox/notifications', changesInbox)
  const [first = '', second, third] = partsOf(route)
  const row = (at: string, title: string, mark: ReactNode, waiting?: number) => (
    <Row
      key={at}
      title={title}
      mark={typeof mark === 'string' ? <Mark mark={mark} size={14} /> : mark}
      count={waiting || undefined}
      on={first === at}
      onClick={() => go(at)}
    />
  )
  return (
    <Loaded reading={reading} doing="Reading your Inbox">
      {(counts) => (
        <>
          <List label="Lists">
            {row('', 'For You', MARKS.SPARKLES, forYou?.fresh)}
            {row(NEW, 'New', <Logo id="inbox" size={14} />, counts.fresh)}
            {row('everything', 'Everything', MARKS.ARCHIVE)}
            {row('notifications', 'Notifications', MARKS.BELL, notices?.unread)}
            {row('automations', 'Automations', MARKS.AGAIN)}
          </List>
          <Labels
            labels={counts.labels}
            open={first === 'label' ? second : undefined}
            section={third}
            go={go}
          />
          <Accounts counts={counts} go={go} isOpen={first === 'sources'} />
        </>
      )}
    </Loaded>
  )
}
