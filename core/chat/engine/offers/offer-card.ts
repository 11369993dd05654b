import { badInput, type FunctionContext } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { Chats } from '../chats/chats.ts'
import type { OfferArgs } from './cards.ts'
import { askOf, ONE_WAITS, offer, until } from './offers.ts'

/** Shows the person a card in the caller’s chat, and waits until its setup is done. */
export function offering(e: Engine, chats: Chats) {
  /** The chats in which a card waits for the person’s press. */
  const open = new Set<string>()
  const asksIn = (chat: string) =>
    e.asks.waiting().filter(({ run }) => run && chats.chatOfRun(run) === chat)

  return async (args: OfferArgs, ctx: FunctionContext) => {
    const chat = ctx.caller.chat ? chats.get(ctx.caller.chat) : undefined
    if (!chat) throw badInput('A card goes in a chat.')
    const { id } = chat

    const card = open.has(id) ? ONE_WAITS : offer(e, chat, args, asksIn)
    if ('not' in card) {
      const { not } = card
      if (not.startsWith('error: ')) throw badInput(not.slice('error: '.length))
      return { summary: not, data: { offered: false } }
    }

    open.add(id)
    const answer = await ctx.ask(askOf(card, args)).finally(() => open.delete(id))
    const { key, name, ready, waiting, done } = card
    if (answer.value !== 'go') {
      const declined = chats.get(id)?.declined ?? []
      chats.update(id, { declined: [...new Set([...declined, key])] })
      return {
        summary: `The person said Not now: ${name} isn’t offered again in this chat. Go on without it and say what can’t be done.`,
        data: { offered: true, pressed: 'not-now' },
      }
    }
    if (!ready) return { summary: done, data: { offered: true, pressed: 'go' } }

    const step = waiting ? ctx.run.step(waiting) : undefined
    const turn = ctx.caller.run
    const isStopped = () => ctx.run.stopped() || (turn !== undefined && e.runs.isStopped(turn))
    const isReady = await until(e, ready, isStopped)
    step?.done(isReady ? done.split('. ', 1)[0] : 'Stopped')
    return {
      summary: isReady ? done : `Stopped before ${name} was there.`,
      data: { offered: true, pressed: 'go', done: isReady },
    }
  }
}
