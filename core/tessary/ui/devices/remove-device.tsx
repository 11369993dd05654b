import { Sure, say } from '#packages/ui'
import { pressesOf, useTessary } from '../views.ts'
import { deviceName } from './device-words.ts'
import type { Device } from './views.ts'

/** Takes a device off the list, and says what that means when it was lost. */
export function RemoveDevice({ device, onClose }: { device: Device; onClose(): void }) {
  const press = pressesOf(useTessary())
  const name = deviceName(device)
  async function remove() {
    const { told } = await press<{ told: boolean }>(['devices', device.id, 'remove'])
    say({
      line: told
        ? `${name} is off your list.`
        : `${name} is removed here. The server hears of it once this computer is connected.`,
    })
  }
  return (
    <Sure title={`Remove ${name}?`} yes="Remove it" onYes={remove} onClose={onClose}>
      <p className="tessary-plain">
        It gets no new messages, can’t write as you any more, and doesn’t reach your other devices.
      </p>
      <p className="tessary-plain">
        Was it lost or stolen? Then remove it now. What is on it already stays on it, so also change
        the passwords that it knows.
      </p>
    </Sure>
  )
}
