import { Fork } from '#packages/ui'
import type { MadeItem, Work } from '../items.ts'
import type { ThreadPresses } from './thread.tsx'

/** Work that an app does, drawn from its fields alone. */
export function WorkCard(props: {
  work: Work
  /** What the thread made: the card shows those that its work names. */
  made?: MadeItem[]
  presses?: Pick<ThreadPresses, 'act' | 'stop'>
}) {
  const { title, state } = props.work
  return <Fork title={title} state={state} />
}
