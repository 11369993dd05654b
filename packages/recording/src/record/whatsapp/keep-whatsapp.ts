import { errorOf } from '../../normal/keep-answer.ts'
import { scrubValue } from '../../normal/scrub.ts'
import { stabiliseValue } from '../../normal/stabilise.ts'
import type { WhatsappRequest } from '../../types/index.ts'
import type { Recording } from '../exchanges.ts'
import type { RecordWhatsappOptions } from './record-whatsapp.ts'

/** Keeps what WhatsApp told and what it was refused. */
export function keepWhatsApp({ options, exchanges }: Recording): RecordWhatsappOptions['keep'] {
  return (request, answer, since) => {
    const exchange = exchanges.begin('whatsapp', {
      who: 'whatsapp',
      request: stabiliseValue(request, options) as WhatsappRequest,
    })
    exchange.keep(() => ({
      answer:
        'error' in answer
          ? { error: errorOf(answer.error, options), since }
          : { value: scrubValue(answer.value, options), since },
      took: 0,
    }))
  }
}
