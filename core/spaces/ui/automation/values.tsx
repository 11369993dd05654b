import { useState } from 'react'
import { Btn, Failed, Field, Label, usePress } from '#packages/ui'
import type { AutomationThread } from '../../engine/types.ts'
import { pressAutomation } from './press-automation.ts'

/** What the program asks the person for. */
export function Values({ view, name }: { view: AutomationThread; name: string }) {
  const { space, params, values } = view
  const [typed, setTyped] = useState<Record<string, string>>({})
  const { press, busy, problem } = usePress()
  const isChanged = Object.entries(typed).some(([param, text]) => text !== textOf(values[param]))
  const save = () =>
    press(() => pressAutomation(space.id, name, 'values', { values: { ...values, ...typed } }))
  return (
    <section>
      <Label>What it needs to know</Label>
      {params.map((param) => {
        const value = typed[param.name] ?? textOf(values[param.name])
        const isMissing = param.fallback === null && value === ''
        return (
          <Field
            key={param.name}
            label={param.description}
            value={value}
            onChange={(text) => setTyped({ ...typed, [param.name]: text })}
            onEnter={save}
            line={isMissing ? 'It can’t run without this.' : undefined}
          />
        )
      })}
      <Failed problem={problem} />
      {isChanged && (
        <Btn kind="sm" on={!busy} onClick={save}>
          Save
        </Btn>
      )}
    </section>
  )
}

function textOf(value: unknown): string {
  return value === undefined || value === null ? '' : String(value)
}
