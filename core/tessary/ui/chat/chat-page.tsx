import { useState } from 'react'
import { Composer } from '#packages/parts/src/chat/index.ts'
import { Loaded } from '#packages/ui'
import { whyClosed } from '../people/talks.ts'
import { whoIn } from '../people/who.ts'
import type { ChatShown, MessageShown, TessaryView } from '../views.ts'
import type { ChatPresses } from './chat-presses.ts'
import { Messages } from './messages.tsx'
import { Replying } from './replying.tsx'
import { useChat } from './use-chat.ts'
import { useMarkedRead } from './use-marked-read.ts'

/** What was said with one person, in a group, or to oneself; and where more is written. */
export function ChatPage(props: { chat: string; name: string; view: TessaryView }) {
  const { reading, ...around } = useChat(props.chat)
  return (
    <Loaded reading={reading} doing="Opening the chat">
      {(opened) => <Opened {...props} {...around} opened={opened} />}
    </Loaded>
  )
}

function Opened(props: {
  chat: string
  name: string
  view: TessaryView
  opened: ChatShown
  presses: ChatPresses
  more(): void
  seek(id: string): void
}) {
  const { chat, name, view, opened, presses, more, seek } = props
  const [reply, setReply] = useState<MessageShown>()
  useMarkedRead(opened, presses.read)
  const closed = whyClosed(view, chat)
  const who = whoIn(
    view,
    view.groups.find(({ id }) => id === chat),
  )

  async function send(words: string, files: string[]) {
    await presses.say(words, files, reply?.id)
    // Another one may be answered by then.
    setReply((current) => (current === reply ? undefined : current))
  }

  return (
    <>
      <Messages
        opened={opened}
        talk={{ presses, who, view, seek, onReply: closed ? undefined : setReply }}
        onMore={more}
      />
      {reply && (
        <Replying
          key={reply.id}
          message={reply}
          name={reply.mine ? 'Yourself' : who(reply.from).name}
          onClose={() => setReply(undefined)}
        />
      )}
      {closed ? (
        <p className="tessary-closed">{closed}</p>
      ) : (
        <Composer
          label={`Write to ${chat === 'self' ? 'yourself' : name}`}
          models={false}
          keep={`tessary ${chat}`}
          files
          filesAlone
          onSend={(words, _, files) => send(words, files)}
        />
      )}
    </>
  )
}
