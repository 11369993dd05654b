import { Dialog, Failed, go, List, Row, request, say, usePress } from '#packages/ui'
import { type Talk, talksOf, whyClosed } from '../people/talks.ts'
import { placeOfTab } from '../places.ts'
import { chatOf } from '../tab-chat.ts'
import { tabThing } from '../tab-rules.ts'
import type { TessaryView } from '../views.ts'
import { chatPath } from './chat-presses.ts'

/** Says a message again in another chat, as one’s own words. */
export function Forward(props: { from: string; id: string; view: TessaryView; onClose(): void }) {
  const { from, id, view, onClose } = props
  const { press, busy, problem } = usePress()
  const talks = talksOf(view).flatMap((talk) => {
    const thing = tabThing(talk.tab)
    const chat = thing && chatOf(thing)
    return chat && chat !== from && !whyClosed(view, chat) ? { ...talk, chat } : []
  })

  async function forward({ chat, tab, name }: Talk & { chat: string }) {
    await request('POST', chatPath(chat, 'forward'), { from, id })
    onClose()
    say({ line: `Forwarded to ${name}.` })
    go(`#/tessary/${placeOfTab(tab)}`)
  }

  return (
    <Dialog title="Forward to" onClose={onClose}>
      <List label="Chats">
        {talks.map((talk) => (
          <Row
            key={talk.tab}
            title={talk.name}
            onClick={() => !busy && press(() => forward(talk))}
          />
        ))}
      </List>
      <Failed problem={problem} />
    </Dialog>
  )
}
