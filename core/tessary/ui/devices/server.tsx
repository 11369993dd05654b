import { useState } from 'react'
import { Btn, Card, Failed, Field, usePress } from '#packages/ui'
import { pressesOf, useTessary } from '../views.ts'

/** The server that carries sealed messages between devices. */
export function Server({ origin }: { origin: string }) {
  const press = pressesOf(useTessary())
  const { press: change, busy, problem } = usePress()
  const [typed, setTyped] = useState<string>()
  const confirm = () =>
    change(async () => {
      await press(['settings'], { origin: typed ?? '' })
      setTyped(undefined)
    })
  return (
    <Card
      title="Server"
      aside={
        typed === undefined && (
          <Btn kind="sm" onClick={() => setTyped(origin)}>
            Change…
          </Btn>
        )
      }
    >
      {typed === undefined ? (
        <p className="tessary-quiet tessary-dev-path-words">
          {origin} carries your sealed messages.
        </p>
      ) : (
        <>
          <Field
            label="The server’s link"
            value={typed}
            line="Empty means the usual one. Your devices and friends must use the same."
            onChange={setTyped}
            onEnter={confirm}
          />
          <div className="tessary-row">
            <Btn on={!busy} onClick={confirm}>
              Use it
            </Btn>
            <Btn kind="quiet" onClick={() => setTyped(undefined)}>
              Cancel
            </Btn>
          </div>
        </>
      )}
      <Failed problem={problem} />
    </Card>
  )
}
