import { Btn, Loaded, MARKS, Mark, routeOf, useReach, useRead } from '#packages/ui'
import type { AccountsPage } from '../../engine/types.ts'
import { HelperList } from './helpers/helper-list.tsx'
import { AddressForm } from './models/address-form.tsx'
import { CompanyOffer } from './models/company-offer.tsx'
import { ComputerModels } from './models/computer-models.tsx'
import { type MessageCosts, messageCost } from './models/message-costs.ts'
import { Offer } from './offer.tsx'
import { changesAccounts, useAccounts } from './views.ts'

/** The companies that a key connects in the first minute, the easiest first. */
const COMPANIES = {
  openrouter: 'Nearly every model, with one key',
  anthropic: 'The Claude models',
  openai: 'The GPT models',
}

/** The first minute: one model connected, and the person can chat. */
export function ConnectModel({ onConnected }: { onConnected?(): void }) {
  const accounts = useAccounts()
  // Told until the first run is done.
  const name = useRead<{ name?: string }>('/setup', ({ kind }) => kind === 'setup').view?.name
  return (
    <div className="settings-page">
      <header className="settings-welcome">
        <h1>Connect a model</h1>
        <p>
          {name && `Welcome, ${name}. `}
          One is enough to begin. Logs tells what each answer cost.
        </p>
      </header>
      <Loaded reading={accounts} doing="Reading your accounts">
        {(page) => <Offers page={page} onConnected={onConnected} />}
      </Loaded>
    </div>
  )
}

function Offers({ page, onConnected }: { page: AccountsPage; onConnected?(): void }) {
  const { catalogue } = page
  const costs = useRead<{ costs: MessageCosts }>('/setup/providers', changesAccounts).view?.costs
  const { go } = useReach()
  // As Chat has it: a server’s models answer there before the library holds any of them.
  const { view: chat } = useRead<{ pick: { model: string } }>('/models/chat', changesAccounts)
  const ready = Boolean(chat?.pick.model)
  const open = (id: string) => go(`#/settings/accounts/${routeOf('add', id)}`)
  return (
    <>
      {ready && <Ready />}
      <div className="k-card settings-offers">
        {Object.entries(COMPANIES).map(([id, line], place) => {
          const company = catalogue.find((one) => one.id === id)
          if (!company) return null
          return (
            <CompanyOffer
              key={id}
              company={company}
              line={line}
              cost={costs && messageCost(costs, id)}
              main={place === 0 && !ready}
              onConnected={onConnected}
            />
          )
        })}
        <Offer
          mark={<Mark mark={MARKS.COMPUTE} size={20} />}
          name="Your own server"
          line="Any that speaks like OpenAI’s"
        >
          <AddressForm
            looks={catalogue.find(({ id }) => id === 'address')?.connect.address}
            onConnected={onConnected}
          />
        </Offer>
      </div>
      <div className="settings-beside">
        <section className="k-card">
          <h2>On this computer</h2>
          <p>Free, and nothing leaves it.</p>
          <ComputerModels accounts={page} onPick={open} />
        </section>
        <section className="k-card">
          <h2>Coding helpers</h2>
          <p>They work in Code and Design, not in Chat.</p>
          <HelperList accounts={page} onPick={open} />
        </section>
      </div>
    </>
  )
}

function Ready() {
  const { go } = useReach()
  return (
    <div className="settings-ready">
      <span>A model is connected: you can begin.</span>
      <Btn kind="go" onClick={() => go('#/chat')}>
        Go to Chat
      </Btn>
    </div>
  )
}
