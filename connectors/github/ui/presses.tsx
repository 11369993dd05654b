import {
  Face,
  PressPick,
  PressWords,
  type ServiceViewProps,
} from '#packages/parts/src/message/index.ts'
import { Press } from '#packages/ui'
import type { SubjectShown } from './subject-shown.ts'

const MERGES = {
  merge: 'With a merge commit',
  squash: 'Squashed into one commit',
  rebase: 'Rebased',
}

/** What the person can do with it on GitHub, as it stands. */
export function Presses(props: { subject: SubjectShown; press: ServiceViewProps['press'] }) {
  const { subject, press } = props
  const { presses = {}, merges = [], choices } = subject
  if (Object.keys(presses).length === 0) return
  const labels = choices?.labels.map(({ name, on }) => ({ id: name, label: name, on })) ?? []
  const people =
    choices?.people.map(({ name, pic, you, on }) => ({
      id: name,
      label: you ? 'You' : name,
      mark: <Face name={name} pic={pic} size={18} />,
      on,
    })) ?? []
  const change = (name: string) => (choice: { id: string; on?: boolean }) =>
    press(name, choice.on ? { remove: [choice.id] } : { add: [choice.id] })
  return (
    <div className="p-presses">
      {presses.approve && <Press label="Approve" kind="sm" onPress={() => press('approve')} />}
      {presses.changes && (
        <PressWords
          label="Ask for changes"
          fields={[{ name: 'text', label: 'What should change', long: true }]}
          onSend={(words) => press('changes', words)}
        />
      )}
      {presses.merge && (
        <PressPick
          label="Merge"
          choices={merges.map((method) => ({ id: method, label: MERGES[method] }))}
          onPick={({ id }) => press('merge', { method: id })}
        />
      )}
      {presses.label && <PressPick label="Labels" choices={labels} onPick={change('label')} />}
      {presses.assign && <PressPick label="Assign" choices={people} onPick={change('assign')} />}
      {presses.close && <Press label="Close" kind="sm" onPress={() => press('close')} />}
      {presses.reopen && <Press label="Reopen" kind="sm" onPress={() => press('reopen')} />}
    </div>
  )
}
