import { useState } from 'react'
import { Btn, Failed, Field, request, usePress } from '#packages/ui'

/** The amount above which a cost is asked first. Each page that tells it may change it. */
export function AskAbove<View extends { askAbove: number }>(props: {
  page: 'asking' | 'spending'
  askAbove: number
  onChange(view: View): void
}) {
  const { page, askAbove, onChange } = props
  const [typed, setTyped] = useState<string>()
  const { press, busy, problem } = usePress()
  const amount = dollarsIn(typed ?? '')
  const isNew = amount !== undefined && amount !== askAbove
  const isWrong = typed?.trim() !== '' && typed !== undefined && amount === undefined
  async function save() {
    onChange(await request('PUT', `/settings/${page}`, { askAbove: amount }))
    setTyped(undefined)
  }
  return (
    <>
      <div className="settings-amount">
        <Field
          label="Ask before anything over, in dollars"
          value={typed ?? String(askAbove)}
          onChange={setTyped}
          onEnter={() => isNew && press(save)}
          wrong={isWrong ? 'An amount, such as 2.50.' : undefined}
        />
        {isNew && (
          <Btn on={!busy} onClick={() => press(save)}>
            Change it
          </Btn>
        )}
      </div>
      <Failed problem={problem} />
    </>
  )
}

function dollarsIn(typed: string): number | undefined {
  const words = typed.trim().replace(/^\$\s*/, '')
  return /^\d+(?:\.\d*)?$/.test(words) ? Number(words) : undefined
}
