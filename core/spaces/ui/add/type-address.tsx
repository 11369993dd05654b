import { useState } from 'react'
import { Btn, bridge, Failed, Field, usePress } from '#packages/ui'
import type { OfferProps } from './offer-page.tsx'

/** For what has no list: its address, typed, pasted or picked on this computer. */
export function TypeAddress(props: Pick<OfferProps, 'offer' | 'add'> & { done(): void }) {
  const { offer, add, done } = props
  const { chip, item, typed, pick } = offer
  const [address, setAddress] = useState('')
  const { press, busy, problem } = usePress()

  async function addAll(addresses: string[]) {
    for (const one of addresses) await add({ address: one })
    if (addresses.length > 0) done()
  }
  const isReady = address.trim() !== '' && !busy
  const send = () => isReady && press(() => addAll([address.trim()]))
  const { pickFolder, pickFiles } = bridge
  const fromComputer = async () => {
    if (item !== 'folder') return pickFiles?.({ title: 'Which files?', files: true }) ?? []
    const folder = await pickFolder?.({ title: 'Which place?' })
    return folder ? [folder] : []
  }
  return (
    <>
      <Field
        label={chip}
        value={address}
        onChange={setAddress}
        onEnter={send}
        placeholder={typed}
      />
      <Failed problem={problem} />
      <div className="spaces-presses">
        <Btn kind="go" on={isReady} onClick={send}>
          Add it
        </Btn>
        {pick === 'files' && pickFolder && (
          <Btn on={!busy} onClick={() => press(async () => addAll(await fromComputer()))}>
            Pick it
          </Btn>
        )}
      </div>
    </>
  )
}
