import { useState } from 'react'
import { Btn, Dialog, Failed, Field, Label, Toggle, usePress } from '#packages/ui'
import type { AutomationThread, AutomationView } from '../../engine/types.ts'
import { useSpace } from '../views.ts'
import { pressAutomation } from './press-automation.ts'

/** Dropped into the space itself. */
const FILES = 'files'

/** What starts an automation: the clock, what comes into a source, both, or the person alone. */
export function WhenItRuns(props: {
  view: AutomationThread
  automation: AutomationView
  show(view: AutomationThread): void
  onClose(): void
}) {
  const { view, automation, show, onClose } = props
  const { name, title, changedTrigger, trigger } = automation
  const now = changedTrigger === undefined ? trigger : changedTrigger
  const [every, setEvery] = useState(now?.every ?? '')
  const [picked, setPicked] = useState<string[]>([now?.source ?? []].flat())
  const { view: page } = useSpace(view.space.id)
  const { press, busy, problem } = usePress()

  const sources = page && !('gone' in page) ? page.sources.filter(({ starts }) => starts) : []
  const choices = new Map([
    [FILES, `A file is dropped into ${view.space.name}`],
    // The space may not follow it any more.
    ...picked.flatMap((source) => (source === FILES ? [] : [[source, source] as const])),
    ...sources.map(
      ({ kind, address, title }) => [`${kind}:${address}`, `Something new in ${title}`] as const,
    ),
  ])

  async function save() {
    const trigger = {
      ...(picked.length > 0 && { source: picked }),
      ...(every.trim() && { every: every.trim() }),
    }
    const body = { trigger: Object.keys(trigger).length > 0 ? trigger : null }
    show(await pressAutomation(view.space.id, name, 'when', body))
    onClose()
  }
  return (
    <Dialog
      title={`What starts “${title}”`}
      onClose={onClose}
      foot={
        <Btn kind="go" on={!busy} onClick={() => press(save)}>
          Save
        </Btn>
      }
    >
      <div className="spaces-when">
        <Field
          label="Again and again"
          value={every}
          onChange={setEvery}
          onEnter={() => press(save)}
          placeholder="1d 08:00"
          line="15m, 1h, 1d 08:00 or weekdays 08:00. Empty for never."
        />
        <Label>When something comes</Label>
        {[...choices].map(([source, label]) => (
          <Toggle
            key={source}
            label={label}
            on={picked.includes(source)}
            onChange={(on) =>
              setPicked(on ? [...picked, source] : picked.filter((one) => one !== source))
            }
          />
        ))}
        <Failed problem={problem} />
      </div>
    </Dialog>
  )
}
