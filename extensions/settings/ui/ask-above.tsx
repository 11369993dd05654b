import { useState } from 'react'
import { request } from '#packages/ui'
import { FieldPress } from './field-press.tsx'

/** The amount above which a cost is asked first. Each page that tells it may change it. */
export function AskAbove<View extends { askAbove: number }>(props: {
  page: 'asking' | 'spending'
  askAbove: number
  onChange(view: View): void
}) {
  const { page, askAbove, onChange } = props
  const [typed, setTyped] = useState<string>()
  const amount = dollarsIn(typed ?? '')
  const isWrong = typed?.trim() !== '' && typed !== undefined && amount === undefined
  async function save() {
    onChange(await request('PUT', `/settings/${page}`, { askAbove: amount }))
    setTyped(undefined)
  }
  return (
    <div className="settings-amount">
      <FieldPress
        label="Ask before anything over, in dollars"
        value={typed ?? String(askAbove)}
        onChange={setTyped}
        wrong={isWrong ? 'An amount, such as 2.50.' : undefined}
        press="Change it"
        on={amount !== undefined && amount !== askAbove}
        onPress={save}
      />
    </div>
  )
}

function dollarsIn(typed: string): number | undefined {
  const words = typed.trim().replace(/^\$\s*/, '')
  return /^\d{1,9}(?:\.\d*)?$/.test(words) ? Number(words) : undefined
}
