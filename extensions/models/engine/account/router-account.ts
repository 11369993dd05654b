import type { Engine } from '#packages/engine'
import { notHereYet } from '../not-here-yet.ts'
import type { RouterAccount } from '../types.ts'

/** The OpenRouter account of one engine. */
export function routerAccount(_e: Engine): RouterAccount {
  const later = () => notHereYet('routerAccount')
  return {
    state: later,
    key: later,
    settled: later,
    browser: later,
    callback: later,
    cancel: later,
    disconnect: later,
    addMoney: later,
    balance: later,
    reset: later,
  }
}
