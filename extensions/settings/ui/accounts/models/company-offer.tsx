import { Pill } from '#packages/ui'
import type { CatalogueRow } from '../../../engine/types.ts'
import { AccountLogo } from '../account-logo.tsx'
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
    <Offer mark={<AccountLogo id={logo} size={20} />} name={name} line={line}>
      {state === 'connected' ? (
        <div className="settings-presses">
          <Pill tone="ok">connected</Pill>
          {id === 'openrouter' && <RouterMoney />}
        </div>
      ) : (
        <CompanyKey company={company} main={main} onConnected={onConnected} />
      )}
      {cost && <p>{cost}</p>}
      {state !== 'connected' && <KeySteps connect={connect} />}
    </Offer>
  )
}
