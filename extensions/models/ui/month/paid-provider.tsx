import { usd } from '#packages/contracts'
import { Failed, go, Logo, Pill, Progress, when } from '#packages/ui'
import type { SpendLine } from '../../engine/types.ts'
import { moneyLeft } from './money-words.ts'
import { RouterAccount } from './router-account.tsx'

/** One paid provider’s month against its money or its limit. */
export function PaidProvider({ line }: { line: SpendLine }) {
  const { id, name, logo, usd: spent, bar, level, money, rule, limit, left, at, failed } = line
  return (
    <section className="k-card models-paid">
      <header>
        <Logo id={logo} size={20} />
        <h3>{name}</h3>
        {level !== 'ok' && (
          <Pill tone={level === 'at' ? 'bad' : 'warn'}>
            {level === 'at' ? 'used up' : 'nearly used up'}
          </Pill>
        )}
        <span>{usd(spent)}</span>
      </header>
      {bar !== null && <Progress part={bar} label={`Used at ${name}`} />}
      <p className="models-quiet">
        {[
          money ? moneyLeft(money) : limit !== null && left !== null && `${usd(left)} left`,
          at && `read ${when(at)}`,
          line.reads === 'waiting' ? `${rule}, once it tells its balance` : rule,
          line.reads === 'unused' && 'not used this month',
        ]
          .filter(Boolean)
          .join(' · ')}
      </p>
      {failed && (
        <Failed
          problem={{ line: failed }}
          fix={{
            label: `Look at ${name}`,
            onClick: () => go(`#/settings/accounts/add/${encodeURIComponent(id)}`),
          }}
        />
      )}
      {id === 'openrouter' && <RouterAccount />}
    </section>
  )
}
