import { Empty } from '../../kit/empty.tsx'

/** An extension’s screen with its columns, in a frame that has neither token nor network. */
export function ExtensionScreen(props: {
  id: string
  name: string
  logo?: string
  /** Where its script lies: `/installed/<id>/ui.js` or `/mine/<id>/ui.js`. */
  from: 'installed' | 'mine'
  route: string
  go(route: string): void
}) {
  return <Empty title={`${props.name} can’t be opened yet.`} />
}
