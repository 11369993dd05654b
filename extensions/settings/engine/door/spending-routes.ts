import { badInput } from '#packages/contracts'
import { bodyOf, type Door } from '#packages/engine'
import { asking, setAsking } from '../asking/asking.ts'
import { press } from '../press.ts'
import { dollarsOf, spending } from '../spending/spending.ts'

/** What is asked first, and what the month cost. */
export function spendingRoutes(door: Door) {
  door.get('/settings/asking', (c) => c.json(asking()))
  door.put('/settings/asking', async (c) => {
    const body = await bodyOf(c)
    setAsking(body)
    await setLine(body)
    return c.json(asking())
  })
  // No standing approvals are kept: there is nothing to undo.
  door.post('/settings/allowed/:id/:what{undo|back}', (c) => c.json(asking()))

  door.get('/settings/spending', async (c) => c.json(await spending()))
  door.put('/settings/spending', async (c) => {
    const body = await bodyOf(c)
    if ('limit' in body || 'share' in body) {
      throw badInput('There is no spending limit to set for now.', {
        fix: 'Ask before spending more than an amount is in Settings › Asking first.',
      })
    }
    await setLine(body)
    return c.json(await spending())
  })
}

async function setLine({ askAbove }: Record<string, unknown>) {
  const amount = dollarsOf(askAbove)
  if (amount !== undefined) await press('settings.spending', { action: 'set-line', amount })
}
