import { Message, Words } from '#packages/parts/src/message/index.ts'
import { Loaded, Press, useRead } from '#packages/ui'
import type { ItemView } from '../../engine/types.ts'
import { pathOfItem, type useOrigin } from '../use-item.ts'
import { ServiceView } from './service-view.tsx'

/** The conversation as its service shows it; until that is there, as the Inbox kept it. */
export function Conversation(props: { view: ItemView; origin: ReturnType<typeof useOrigin> }) {
  const { view, origin } = props
  const { view: shown, fresh, show } = origin
  return (
    <>
      {shown?.said && (
        <p className="inbox-standing">
          <span>{shown.said}</span>
          <Press label="Try again" kind="quiet sm" onPress={fresh} />
        </p>
      )}
      {shown?.view ? (
        <ServiceView origin={shown} view={shown.view} show={show}>
          <AsKept view={view} />
        </ServiceView>
      ) : (
        <>
          <AsKept view={view} />
          {view.item.kind === 'message' && (
            <Loaded reading={origin} doing="Asking its service what is new">
              {() => null}
            </Loaded>
          )}
        </>
      )}
    </>
  )
}

function AsKept({ view: { item, thread } }: { view: ItemView }) {
  const { kind, sender, source, pic, at, text, title, attachments } = item
  if (kind !== 'message') return <Raised id={item.id} title={title} text={text} />
  const who = { name: sender || item.place || source, pic }
  return (
    <div className="inbox-thread">
      {thread.map((line) => (
        <Message
          key={`${line.at} ${line.who}`}
          message={{ ...line, who: { name: line.who, pic: line.pic, you: line.you } }}
          note={line.subject}
        />
      ))}
      <Message message={{ who, at, text: text || title, attachments }} note={item.subject} />
    </div>
  )
}

/** What another workspace put here: nobody said it. */
function Raised({ id, title, text }: { id: string; title: string; text: string }) {
  // Read so, it counts as opened.
  useRead(pathOfItem(id))
  return (
    <div>
      <h1 className="inbox-title">{title}</h1>
      {text !== title && <Words text={text} />}
    </div>
  )
}
