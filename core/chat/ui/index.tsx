import './chat.css'
import { type OwnScreenProps, partsOf } from '#packages/ui'
import { ChatHome } from './home/chat-home.tsx'
import { OpenChat } from './thread/open-chat.tsx'

export { ChatShelf as Shelf } from './shelf/chat-shelf.tsx'
export { ChatSide as Side } from './side/chat-side.tsx'

/** Home, or the chat whose id is the route. */
export default function Chat({ route }: OwnScreenProps) {
  const [id] = partsOf(route)
  return id ? <OpenChat key={id} id={id} /> : <ChatHome />
}
