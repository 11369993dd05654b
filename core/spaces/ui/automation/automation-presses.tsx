import { useState } from 'react'
import { problemOf } from '#packages/contracts'
import {
  Btn,
  Dialog,
  Failed,
  MARKS,
  Mark,
  Menu,
  request,
  routeOf,
  say,
  usePress,
} from '#packages/ui'
import type { AutomationThread, AutomationView } from '../../engine/types.ts'
import { pressAutomation } from './press-automation.ts'

/** On or off, once by hand, Stop while it runs, and the way into the trash. */
export function AutomationPresses(props: {
  view: AutomationThread
  automation: AutomationView
  go(route: string): void
}) {
  const { view, automation, go } = props
  const { name, title, paused, gate, running, problems } = automation
  const space = view.space.id
  const [removes, setRemoves] = useState(false)
  const { press, busy } = usePress()
  const act = (action: string) =>
    press(() =>
      pressAutomation(space, name, action).catch((error) => say({ line: problemOf(error).line })),
    )

  const going = view.items.findLast((item) => item.kind === 'run' && item.run.state === 'running')
  const run = going?.kind === 'run' ? going.run.id : undefined
  return (
    <>
      {running && run ? (
        <Btn kind="sm" on={!busy} onClick={() => press(() => request('POST', `/runs/${run}/stop`))}>
          Stop
        </Btn>
      ) : (
        <Btn kind="sm" on={!busy && !problems && view.program !== ''} onClick={() => act('run')}>
          Run once
        </Btn>
      )}
      {gate !== 'new' && (
        <Btn kind="sm" on={!busy} onClick={() => act(paused ? 'resume' : 'pause')}>
          {paused ? 'On' : 'Off'}
        </Btn>
      )}
      <Menu
        label={`More of “${title}”`}
        items={[{ label: 'Delete', mark: MARKS.TRASH, bad: true, onClick: () => setRemoves(true) }]}
      >
        <Mark mark={MARKS.MORE} />
      </Menu>
      {removes && (
        <Remove
          title={title}
          remove={async () => {
            await pressAutomation(space, name, 'trash')
            go(routeOf(space))
          }}
          onClose={() => setRemoves(false)}
        />
      )}
    </>
  )
}

function Remove(props: { title: string; remove(): Promise<unknown>; onClose(): void }) {
  const { title, remove, onClose } = props
  const { press, busy, problem } = usePress()
  return (
    <Dialog
      title={`Delete “${title}”?`}
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Don’t
          </Btn>
          <Btn kind="go" on={!busy} onClick={() => press(remove)}>
            Delete it
          </Btn>
        </>
      }
    >
      <p className="spaces-quiet">It runs no more. What it made and sent stays.</p>
      <Failed problem={problem} />
    </Dialog>
  )
}
