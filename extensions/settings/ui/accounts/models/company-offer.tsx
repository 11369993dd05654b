import { Logo, Pill } from '#packages/ui'
import type { CatalogueRow } from '../../../engine/types.ts'
import { Offer } from '../offer.tsx'
import { CompanyKey } from './company-key.tsx'
import { KeySteps } from './key-steps.tsx'
import { RouterMoney } from './router-money.tsx'

/** A company that one key connects, and what a message costs there. */
export function CompanyOffer(props: {
  company: CatalogueRow
  /** What it is good for, in a few words. */
  line: string
  cost?: string
  /** It is the main press of the screen. */
  main: boolean
  onConnected?(): void
}) {
  const { company, line, cost, main, onConnected } = props
  const { id, name, logo, state, connect } = company
  return (
    <Offer mark={<Logo id={logo} size={20} />} name={name} line={line}>
      {state === 'connected' ? (
        <>
          <Pill tone="ok">connected</Pill>
          {id === 'openrouter' && <RouterMoney />}
        </>
      ) : (
        <CompanyKey company={company} main={main} onConnected={onConnected} />
      )}
      {cost && <p>{cost}</p>}
      {state !== 'connected' && <KeySteps connect={connect} />}
    </Offer>
  )
}
