import { type Effort, usd } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { ModelEffort } from '../../facts/types.ts'
import type { RoleRow, WhoWordsDeps, Worker } from '../types.ts'

type LineDeps = Pick<WhoWordsDeps, 'ledger' | 'providers' | 'who' | 'roleOf' | 'helpers'>

/** The sentences that say who does a piece of work, and at what price. */
export function workerLines({ ledger, providers, who, roleOf, helpers }: LineDeps) {
  function how({ tier, provider, providerId = '', priceWords }: Omit<Worker, 'line'>) {
    if (tier === 'subscription') return 'on your plan'
    if (tier === 'free') return `on ${provider} (free)`
    const kind = providers.get(providerId)?.provider ?? providerId
    return `${kind === 'openrouter' ? 'through' : 'on'} ${provider} (paid, ${priceWords})`
  }

  return {
    lineOf(row: RoleRow, worker: Omit<Worker, 'line'>) {
      const tail = [worker.fellBack, worker.effortNote, worker.heads]
        .filter((part) => part !== undefined)
        .map((part) => `. ${upperFirst(part)}`)
        .join('')
      return `${row.does} with ${calledAs(worker)} ${how(worker)}${tail}`
    },
    headsOf(amount: number | null, provider?: string) {
      const month = amount && provider ? ledger.monthOf(provider) : undefined
      if (!amount || !month || month.left === null || amount <= month.left / 10) return undefined
      const percent = Math.round((amount / Math.max(month.left, 0.0001)) * 100)
      const share = amount > month.left ? 'more than' : `${percent}% of`
      const left = `${usd(month.left)} left of your monthly spending on ${month.name}`
      return `about ${usd(amount)} for this, ${share} the ${left}`
    },
    says(app: string, role: string) {
      const row = roleOf(app, role)
      if (!row) return ''
      const worker = who(row.app, role)
      const first =
        'refused' in worker
          ? `No default now: ${worker.refused.replace(/\.$/, '')}`
          : `default: ${usualWords(worker)}`
      const kinds = kindsOf(row)
      const ways = kinds.length > 0 ? `${upperFirst(kinds.join('; '))}. ` : ''
      return `by?: who does it${'refused' in worker ? '. ' : '; '}${first}. ${ways}Leave by out for the default; take names from models.find, never guess them.`
    },
  }

  /** Which kinds of worker may do the work, and how each is paid. */
  function kindsOf({ helpers: ids = [], builtin, job, local }: RoleRow) {
    const names = ids.map((id) => helpers().find((helper) => helper.id === id)?.name ?? id)
    return [
      names.length > 0 &&
        `${names.join(' or ')} on your plan cost nothing per ${job?.per ?? 'job'} (subscription)`,
      builtin &&
        (job
          ? `paid models cost per ${job.per} (paid)`
          : 'every model here is paid, priced before each request'),
      local && `models on this ${platformWords().computer} are free`,
    ].filter((kind) => typeof kind === 'string')
  }
}

export function tierWords({ tier, priceWords }: Pick<Worker, 'tier' | 'priceWords'>) {
  if (tier === 'subscription') return 'on your plan (subscription, low cost)'
  return tier === 'free' ? `free, on this ${platformWords().computer}` : `paid, ${priceWords}`
}

/** The thinking that a model gives when one is asked for: the nearest that it takes. */
export function effortFor(
  asked: Effort | undefined,
  takes: readonly ModelEffort[],
  name: string,
  usual?: ModelEffort,
): Pick<Worker, 'effort' | 'effortNote'> {
  const has = (effort: Effort) => (takes as readonly Effort[]).includes(effort)
  if (!asked) return usual ? { effort: usual } : {}
  if (asked === 'off' || has(asked)) return { effort: asked }
  if (asked === 'max' && has('high')) return { effort: 'max' }
  if (takes.length > 0) return { effort: has('medium') ? 'medium' : takes.at(-1) }
  return { effortNote: `${name} doesn’t take a thinking setting, so it works as usual` }
}

/** A helper goes by its own name, with the model in brackets. */
function calledAs({ helper, name, provider }: Omit<Worker, 'line'>) {
  if (!helper || name === provider) return name
  return `${provider} (${modelOfHelper({ name, provider })})`
}

/** "Opus 5.5" of "Opus 5.5 through Claude Code". */
export function modelOfHelper({ name, provider }: Pick<Worker, 'name' | 'provider'>) {
  return name.replace(` through ${provider}`, '')
}

function usualWords(worker: Worker) {
  const { tier, name, provider, priceWords } = worker
  if (tier === 'subscription') return `${provider} ${tierWords(worker)}`
  return tier === 'free' ? `${name} (free)` : `${name} (paid, ${priceWords})`
}

export function upperFirst(text: string) {
  return text.charAt(0).toUpperCase() + text.slice(1)
}
