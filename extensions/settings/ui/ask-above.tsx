import { useState } from 'react'
import { Field, Press, request } from '#packages/ui'

/** The amount above which a cost is asked first. Each page that tells it may change it. */
export function AskAbove<View extends { askAbove: number }>(props: {
  page: 'asking' | 'spending'
  askAbove: number
  onChange(view: View): void
}) {
  const { page, askAbove, onChange } = props
  const [typed, setTyped] = useState<string>()
  const amount = dollarsIn(typed ?? '')
  const isWrong = typed !== undefined && typed.trim() !== '' && amount === undefined
  async function save() {
    onChange(await request('PUT', `/settings/${page}`, { askAbove: amount }))
    setTyped(undefined)
  }
  return (
    <form
      className="settings-amount"
      onSubmit={(event) => {
        event.preventDefault()
        event.currentTarget.querySelector('button')?.click()
      }}
    >
      <Field
        label="Ask before anything over, in dollars"
        value={typed ?? String(askAbove)}
        onChange={setTyped}
        wrong={isWrong ? 'An amount, such as 2.50.' : undefined}
      />
      {amount !== undefined && amount !== askAbove && <Press label="Change it" onPress={save} />}
    </form>
  )
}

function dollarsIn(typed: string): number | undefined {
  const words = typed.trim().replace(/^\$\s*/, '')
  return /^\d+(?:\.\d*)?$/.test(words) ? Number(words) : undefined
}
