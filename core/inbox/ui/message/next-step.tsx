import { Btn, Failed, Logo, Pill, request, say, usePress } from '#packages/ui'
import { pathOfItem } from '../use-item.ts'
import type { OpenedProps } from './item-opened.tsx'

/** The next step that the Inbox proposes, or the work that it started. */
export function NextStep({ id, view, reading }: OpenedProps) {
  const { task, follow } = view.item
  const { press, busy, problem } = usePress()
  if (task) {
    return (
      <a className="inbox-step" href={task.open ?? `#/${task.app}`}>
        <Logo id={task.app} />
        <span>{task.title}</span>
        <Pill tone={task.state === 'failed' ? 'bad' : 'dim'}>{task.state}</Pill>
      </a>
    )
  }
  if (!follow) return

  async function start() {
    const answer = await request<{ said: string } | null>('POST', `${pathOfItem(id)}/follow`)
    if (answer) say({ line: answer.said })
    reading.again()
  }
  return (
    <div className="inbox-step">
      <Logo id={follow.app} />
      <Btn kind="sm" on={!busy} onClick={() => press(start)}>
        {follow.label}
      </Btn>
      <Failed problem={problem} />
    </div>
  )
}
