import { Btn, Head } from '#packages/ui'
import type { PageProps } from '../pages.ts'
import { AccountList } from './account-list.tsx'
import { ConnectModel } from './connect-model.tsx'
import { OneAccount } from './one-account.tsx'
import { OwnPage } from './own/own-page.tsx'

/**
 * Settings › Accounts. Its address ends in nothing for the list, "add/models" for the sheet of the
 * first minute, "add/<id>" for models or a coding helper, "<id>/connect" for an outside service,
 * and "own" or "own/<name>" for an MCP server or an API of the person’s.
 */
export function Accounts({ parts, go }: PageProps) {
  const [first, second] = parts
  const leave = () => go('accounts')
  return (
    <>
      <Head title="Accounts">
        {first && (
          <Btn kind="quiet sm" onClick={leave}>
            All accounts
          </Btn>
        )}
      </Head>
      <AccountsAt first={first} second={second} go={go} leave={leave} />
    </>
  )
}

function AccountsAt(
  props: Pick<PageProps, 'go'> & { first?: string; second?: string; leave(): void },
) {
  const { first, second, go, leave } = props
  if (!first) return <AccountList go={go} />
  if (first === 'own') return <OwnPage key={second} name={second} onLeave={leave} />
  if (first !== 'add') return <OneAccount key={first} id={first} models={false} onLeave={leave} />
  if (!second || second === 'models') return <ConnectModel />
  return <OneAccount key={second} id={second} models onLeave={leave} />
}
