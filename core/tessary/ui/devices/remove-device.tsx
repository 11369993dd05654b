import { Btn, Dialog, Failed, say, usePress } from '#packages/ui'
import { pressesOf, type TessaryView, useTessary } from '../views.ts'
import { useFile } from './recovery/use-file.tsx'
import type { Device } from './views.ts'

/** Takes a device off the list, and says what that means when it was lost. */
export function RemoveDevice({ device, onClose }: { device: Device; onClose(): void }) {
  const reading = useTessary()
  const press = pressesOf(reading)
  const { press: remove, busy, problem } = usePress()
  const { file, ready, fields } = useFile()
  const { name } = device
  const needsFile = isOlder(device, reading.view)

  async function removeIt() {
    const { told = true } = needsFile
      ? await press<{ told?: boolean }>(['recovery', 'remove'], { ...file, id: device.id })
      : await press<{ told?: boolean }>(['devices', device.id, 'remove'])
    onClose()
    say({
      line: told
        ? `${name || 'The device'} is off your list.`
        : `${name || 'The device'} is removed here. The server hears of it once this computer is connected.`,
    })
  }
  return (
    <Dialog
      title={`Remove ${name || 'this device'}?`}
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Don’t
          </Btn>
          <Btn kind="go" on={!busy && (ready || !needsFile)} onClick={() => remove(removeIt)}>
            Remove it
          </Btn>
        </>
      }
    >
      <div className="tessary-dev-way">
        <p className="tessary-plain">
          It gets no new messages, can’t write as you any more, and doesn’t reach your other
          devices.
        </p>
        <p className="tessary-plain">
          Was it lost or stolen? Then remove it now. What is on it already stays on it, so also
          change the passwords that it knows.
        </p>
        {needsFile && (
          <>
            <p className="tessary-quiet">
              It was on your list before this computer, so this takes your recovery file, or a
              computer that is older still.
            </p>
            {fields}
          </>
        )}
        <Failed problem={problem} />
      </div>
    </Dialog>
  )
}

/** A computer can’t take off what was on the list before it. */
function isOlder({ signed }: Device, view?: TessaryView): boolean {
  const own = view?.device?.signed
  return signed !== undefined && own !== undefined && signed.v < own.v
}
