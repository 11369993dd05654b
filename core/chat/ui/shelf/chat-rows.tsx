import { Fragment } from 'react'
import { Label, List, Row, routeOf, when } from '#packages/ui'
import type { ChatSummary } from '../../engine/chats/summaries.ts'
import { ChatMenu } from '../menu/chat-menu.tsx'
import { stateWords } from '../state-words.ts'

export interface RowsPlace {
  /** The id of the chat on the Stage. */
  open?: string
  go(route: string): void
}

/** Chats in groups, each under its label. One walks all of them with the arrows. */
export function ChatRows(
  props: RowsPlace & { label: string; groups: [label: string, chats: readonly ChatSummary[]][] },
) {
  const { label, groups, open, go } = props
  return (
    <List label={label}>
      {groups.flatMap(([group, chats]) =>
        chats.map((chat, at) => (
          <Fragment key={chat.id}>
            {group && at === 0 && <Label>{group}</Label>}
            <Row
              title={chat.title}
              line={stateWords(chat)}
              note={when(chat.at)}
              on={chat.id === open}
              onClick={() => go(routeOf(chat.id))}
              aside={<ChatMenu chat={chat} isOpen={chat.id === open} go={go} />}
            />
          </Fragment>
        )),
      )}
    </List>
  )
}
