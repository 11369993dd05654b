import { Composer } from '#packages/parts/src/chat/index.ts'
import { Words } from '#packages/parts/src/message/index.ts'
import { Head, Loaded, request, routeOf, useRead } from '#packages/ui'
import { talksOf } from '../people/talks.ts'
import { tabOfChat } from '../places.ts'
import { type ChatShown, changesPeople, type TessaryView } from '../views.ts'

/** What was said with one person, in a group, or to oneself. */
export function ChatPage({ chat, view }: { chat: string; view: TessaryView }) {
  const path = `/tessary/chats/${routeOf(chat)}`
  const reading = useRead<ChatShown>(path, changesPeople)
  const name = talksOf(view).find(({ tab }) => tab === tabOfChat(chat))?.name ?? ''
  return (
    <>
      <Head title={name} />
      <Loaded reading={reading} doing="Opening the chat">
        {({ msgs }) => (
          <>
            <div className="tessary-page">
              {msgs.map(({ id, words = '' }) => (
                <Words key={id} text={words} />
              ))}
            </div>
            <Composer
              label={`Write to ${name}`}
              models={false}
              keep={`tessary ${chat}`}
              files
              onSend={async (words, _, files) =>
                reading.show(await request<ChatShown>('POST', `${path}/say`, { words, files }))
              }
            />
          </>
        )}
      </Loaded>
    </>
  )
}
