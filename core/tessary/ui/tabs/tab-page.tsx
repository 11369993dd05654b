import { ChatPage } from '../chat/chat-page.tsx'
import { chatOf } from '../places.ts'
import { tabThing } from '../tab-rules.ts'
import type { TessaryView } from '../views.ts'

/** What a tab names: a chat, or a knock. */
export function TabPage({
  tab,
  view,
}: {
  tab: string
  view: TessaryView
  go(route: string): void
}) {
  const thing = tabThing(tab)
  const chat = thing && chatOf(thing)
  return chat && <ChatPage chat={chat} view={view} />
}
