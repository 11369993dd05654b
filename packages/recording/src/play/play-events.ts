import { errorBack } from '../normal/give-back.ts'
import { unscrubValue } from '../normal/scrub.ts'
import { stabiliseValue } from '../normal/stabilise.ts'
import type { PlayedEvent, PlayWhatsappOptions } from '../record/whatsapp/play-whatsapp.ts'
import type { RecordedCall } from '../types/index.ts'
import type { PlayKit } from './play-kit.ts'
import { RecordingMiss } from './recording-miss.ts'

/** What the played WhatsApp library tells, and what comes of a message. */
export function playedEvents(
  { options, answers, pace }: PlayKit,
  calls: RecordedCall[],
): PlayWhatsappOptions {
  const callOf = new WeakMap<PlayedEvent, RecordedCall>()

  return {
    events: (socket) =>
      calls
        .flatMap((call): PlayedEvent[] => {
          if (call.seam !== 'whatsapp' || !('event' in call.request)) return []
          const { request, answer } = call
          if (request.socket !== socket || !('value' in answer)) return []
          const event: PlayedEvent = {
            request,
            value: unscrubValue(answer.value, options) as PlayedEvent['value'],
            since: answer.since ?? 0,
            played: () => answers.markPlayed(call),
          }
          callOf.set(event, call)
          return [event]
        })
        .sort((a, b) => a.request.n - b.request.n),

    ask(request) {
      try {
        const { call, playing } = answers.match('whatsapp', stabiliseValue(request, options))
        playing.end()
        return 'error' in call.answer ? errorBack(call.answer.error, options) : undefined
      } catch (error) {
        if (error instanceof RecordingMiss) return error
        throw error
      }
    },

    async pass(ms, event) {
      await pace.pause(ms)
      const call = callOf.get(event)
      if (call) await pace.begin(call).next()
    },
  }
}
