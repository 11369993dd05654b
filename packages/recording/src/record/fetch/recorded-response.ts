import { keepPieces } from '../../folder/keep.ts'
import { isStream, isWordsType, wordsOf } from '../../normal/content-type.ts'
import { costOf } from '../../normal/cost-of.ts'
import { errorOf, keepBody, keptHeaders, scrubChunks } from '../../normal/keep-answer.ts'
import type { FetchAnswer } from '../../types/index.ts'
import type { Exchange, Recording } from '../exchanges.ts'
import { type BodyNotes, notedBody } from './noted-body.ts'
import { wholeValues } from './whole-values.ts'

interface Recorded {
  who: string
  exchange: Exchange<'fetch'>
  recording: Recording
}

/** The response for whoever asked. The exchange is kept as its body ends. */
export async function recordedResponse(response: Response, recorded: Recorded): Promise<Response> {
  const { who, exchange, recording } = recorded
  const { dir, options } = recording
  const { status, statusText, headers, body } = response
  const type = headers.get('content-type') ?? ''
  const answer = { status, statusText, headers: keptHeaders(headers, options) }

  if (body && isStream(type)) {
    return new Response(notedBody(body, streamNotes(answer, recorded)), response)
  }
  if (body && type && !isWordsType(type)) {
    return new Response(notedBody(body, fileNotes(answer, recorded)), response)
  }
  let bytes: Uint8Array<ArrayBuffer>
  try {
    bytes = new Uint8Array(await response.arrayBuffer())
  } catch (error) {
    exchange.keep(() => ({ answer: { ...answer, error: errorOf(error, options) } }))
    throw error
  }
  exchange.keep(() => ({
    answer: { ...answer, ...keepBody(dir, bytes, type, options) },
    cost: costOf(who, wordsOf(bytes, type) ?? ''),
  }))
  return new Response(bytes.length > 0 ? bytes : null, response)
}

/** Keeps the words piece by piece, each with its time. */
function streamNotes(answer: FetchAnswer, { who, exchange, recording }: Recorded): BodyNotes {
  const { options } = recording
  const head = exchange.ms()
  const whole = wholeValues(options)
  const texts: string[] = []
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true })
  const add = (text: string) => {
    if (!text || exchange.isLost()) return
    texts.push(text)
    whole.add(exchange.ms(), text)
  }
  return {
    piece: (bytes) => add(decoder.decode(bytes, { stream: true })),
    end(error) {
      add(decoder.decode())
      exchange.keep(() => ({
        answer: {
          ...answer,
          head,
          chunks: scrubChunks(whole.end(), options),
          ...(error !== undefined && { error: errorOf(error, options) }),
        },
        cost: costOf(who, texts.join('')),
      }))
    },
  }
}

/** Writes what isn’t words down as it comes. */
function fileNotes(answer: FetchAnswer, { exchange, recording }: Recorded): BodyNotes {
  const { dir, options } = recording
  const took = exchange.ms()
  let pieces: ReturnType<typeof keepPieces> | undefined
  let failure: unknown

  exchange.whenCutOff(() => {
    if (failure) throw failure
    // Who wants to know the status alone never reads it.
    if (!pieces) return { answer, took }
    pieces.drop()
    return undefined
  })
  return {
    piece(bytes) {
      if (exchange.isLost() || failure) return
      try {
        pieces ??= keepPieces(dir)
        pieces.add(bytes)
      } catch (error) {
        failure = error
        pieces?.drop()
      }
    },
    end(error) {
      exchange.keep(() => {
        if (failure) throw failure
        if (error === undefined) return { answer: { ...answer, file: pieces?.end() } }
        pieces?.drop()
        return { answer: { ...answer, error: errorOf(error, options) } }
      })
    },
  }
}
