import { Btn, Card, Failed, usePress } from '#packages/ui'
import { pressesOf, useTessary } from '../../views.ts'
import { useFile } from './use-file.tsx'

/** Signs this computer in when no other device is left. */
export function ByFile() {
  const press = pressesOf(useTessary())
  const { press: open, busy, problem } = usePress()
  const { file, ready, fields } = useFile()
  return (
    <Card title="With your recovery file">
      <p className="tessary-quiet">
        When your other devices are lost. Take them off your list afterwards, in Devices.
      </p>
      {fields}
      <div className="tessary-row">
        <Btn on={!busy && ready} onClick={() => open(() => press(['recovery', 'open'], file))}>
          Sign in with it
        </Btn>
      </div>
      <Failed problem={problem} />
    </Card>
  )
}
