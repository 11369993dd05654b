import { useState } from 'react'
import { Failed, Field, Press, Select, Toggle, usePress } from '#packages/ui'
import type { ComponentEntry } from '../../engine/types/system-view.ts'

type Value = string | number | boolean

/** One prop of a component, as what it takes. */
export function EditProp(props: {
  prop: ComponentEntry['props'][number]
  value: unknown
  onValue(value: Value): Promise<unknown>
}) {
  const { prop, value, onValue } = props
  const { name, kind, options = [] } = prop
  const { press, busy, problem } = usePress()
  const text = typeof value === 'string' || typeof value === 'number' ? String(value) : ''
  const [typed, setTyped] = useState(text)
  const failed = <Failed problem={problem} />

  if (kind === 'toggle') {
    return (
      <>
        <Toggle
          label={name}
          on={value === true}
          free={!busy}
          onChange={(on) => press(() => onValue(on))}
        />
        {failed}
      </>
    )
  }
  if (kind === 'choice') {
    const choices = options.includes(text) ? options : ['', ...options]
    return (
      <>
        <Select
          label={name}
          value={text}
          on={!busy}
          options={choices.map((one) => ({ value: one, label: one || 'As usual' }))}
          onChange={(next) => next && press(() => onValue(next))}
        />
        {failed}
      </>
    )
  }
  const next = kind === 'number' ? Number(typed) : typed
  const isNew = typed !== text && !Number.isNaN(next)
  return (
    <>
      <Field
        label={name}
        value={typed}
        onChange={setTyped}
        wrong={Number.isNaN(next) ? 'This takes a number.' : undefined}
      />
      {isNew && <Press kind="sm" label={`Change ${name}`} onPress={() => onValue(next)} />}
    </>
  )
}
