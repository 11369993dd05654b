import type { ServiceEntry } from '#connectors/src'
import { Btn, Dialog, Press, request, say } from '#packages/ui'

/** Asks before an account’s key is forgotten, which nothing brings back. */
export function Disconnect(props: {
  service: ServiceEntry
  account: { id: string; who: string }
  onClose(): void
  onPressed(services: ServiceEntry[]): void
}) {
  const { service, account, onClose, onPressed } = props
  async function disconnect() {
    const path = `/services/${service.id}/accounts/${encodeURIComponent(account.id)}/disconnect`
    onPressed(await request('POST', path))
    say({ line: `${service.name} is disconnected (${account.who}).` })
    onClose()
  }
  return (
    <Dialog
      title={`Disconnect ${service.name}?`}
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Keep it
          </Btn>
          <Press label="Disconnect" kind="go" onPress={disconnect} />
        </>
      }
    >
      The Tessary forgets the key of {account.who}. What it already brought stays. To use the
      account again, you connect it anew.
    </Dialog>
  )
}
