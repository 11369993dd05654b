import { useState } from 'react'
import { Btn, Failed, Field, Label, usePress } from '#packages/ui'
import type { AutomationThread } from '../../engine/types.ts'
import { pressAutomation } from './press-automation.ts'

/** What the program asks the person for. */
export function Values({ view, name }: { view: AutomationThread; name: string }) {
  const { space, params, values } = view
  /** By param, with the value that stood there: another one since then counts more. */
  const [typed, setTyped] = useState<Record<string, { text: string; from: string }>>({})
  const { press, busy, problem } = usePress()

  const changes = Object.fromEntries(
    Object.entries(typed).flatMap(([param, { text, from }]) =>
      from === shownValue(values[param]) && text !== from ? [[param, text]] : [],
    ),
  )
  const save = () =>
    press(() => pressAutomation(space.id, name, 'values', { values: { ...values, ...changes } }))
  return (
    <section>
      <Label>What it needs to know</Label>
      {params.map((param) => {
        const from = shownValue(values[param.name])
        const value = changes[param.name] ?? from
        const isMissing = param.fallback === null && value === ''
        return (
          <Field
            key={param.name}
            label={param.description}
            value={value}
            onChange={(text) => setTyped({ ...typed, [param.name]: { text, from } })}
            onEnter={save}
            line={isMissing ? 'It can’t run without this.' : undefined}
          />
        )
      })}
      <Failed problem={problem} />
      {Object.keys(changes).length > 0 && (
        <Btn kind="sm" on={!busy} onClick={save}>
          Save
        </Btn>
      )}
    </section>
  )
}

function shownValue(value: unknown): string {
  return value === undefined || value === null ? '' : String(value)
}
