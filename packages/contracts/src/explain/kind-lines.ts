/*
 * Holds the general wording for each kind of failure, used when no exact failure brings its own.
 * Each entry is a function from the gathered facts to a line and a fix; the table’s type demands
 * one for every kind, so a new kind does not compile without its words. Three kinds need more than
 * a template and have functions below, which read the message again. `orOther` is either empty or
 * starts with a comma, so it fits straight before the full stop.
 */
import { INTERRUPTED } from '../define.ts'
import type { LineAndFix, Told } from './told.ts'
import type { FailureKind } from './types.ts'
import { EDIT_FIX, possessive, waitWords } from './wording.ts'

/** The line and the fix of each kind. */
export const KIND_LINES: Readonly<Record<FailureKind, (told: Told) => LineAndFix>> = {
  key: keyLines,
  // Without an address for adding money, the fix names the service instead. The last part appears
  // when the same request can go through another service.
  money: ({ service, model, credits, elsewhere }) => ({
    line: `Not enough ${service} credit for ${model}.`,
    fix: `Add money ${credits ? `at ${credits}` : `to ${service}`}, then ask again${elsewhere ? `, or send it through ${elsewhere} on the price card` : ''}.`,
  }),
  limit: ({ service, model }) => ({
    line: `Over your monthly spending on ${service}, so ${model} didn’t run.`,
    fix: 'Raise your monthly spending in Settings › Spending, or wait until the 1st.',
  }),
  setup: ({ model }) => ({
    line: `${model} needs your bucket for clips and sounds, and it isn’t set up.`,
    fix: 'Add your bucket in Settings › Accounts.',
  }),
  // Told of a request that was turned away, while `output` below is told of a finished result that
  // was held back. The service is added when the filter belongs to a maker behind it.
  refused: ({ who, model, upstream, service, orOther }) => ({
    line: `${possessive(who)} safety filter refused this request for ${model}${upstream ? ` (through ${service})` : ''}.`,
    fix: `Reword it, leaving out real people, brands and characters${orOther}.`,
  }),
  output: ({ model, who, orOther }) => ({
    line: `${model} made it, but ${possessive(who)} filter blocked the result.`,
    fix: `Reword it, or change the photo${orOther}.`,
  }),
  input: inputLines,
  attachment: ({ model }) => ({
    line: `${model} couldn’t use one of your attachments.`,
    fix: 'Attach it again as a JPEG or PNG under 2048 px, or another file.',
  }),
  copyright: ({ who, model }) => ({
    line: `${who} flagged the sound ${model} made as possible copyrighted music.`,
    fix: 'Run it again without sound: the picture was fine, and it costs less.',
  }),
  // With `width` this reads “refused the shape (width)” and “Pick another shape and send it
  // again”. Without a field, both halves fall back to “settings”.
  param: ({ by, model, field, orOther }) => ({
    line: `${by} refused ${field?.words ?? 'this request’s settings'} for ${model}.`,
    fix: `${field?.change ?? 'Change the settings'} and send it again${orOther}.`,
  }),
  model: modelLines,
  busy: ({ model, by, record, orOther }) => {
    // Zero counts as no waiting time, so the line stays short and the fix says “a minute”. With 90
    // seconds, line and fix both say “a minute”, this time as the service’s own request.
    const wait = record.retryAfter ? waitWords(record.retryAfter) : undefined
    return {
      line: `${model} is busy on ${by}${wait ? `: it asked to wait ${wait}` : ''}.`,
      fix: `Ask again in ${wait ?? 'a minute'}${orOther}.`,
    }
  },
  timeout: ({ model, service, orOther }) => ({
    line: `${model} on ${service} took too long and was stopped.`,
    fix: `Ask again${orOther}.`,
  }),
  offline: ({ model, service }) => ({
    line: `Studio couldn’t reach ${service}, so ${model} didn’t run.`,
    fix: 'Check your internet connection, then ask again.',
  }),
  download: ({ model, service }) => ({
    line: `${model} finished, but Studio couldn’t download the result from ${service}.`,
    fix: 'Ask again.',
  }),
  empty: ({ model, service, orOther }) => ({
    line: `${model} on ${service} finished without sending anything back.`,
    fix: `Ask again${orOther}.`,
  }),
  unreadable: ({ model, service, orOther }) => ({
    line: `${model} on ${service} sent back a file Studio can’t read.`,
    fix: `Ask again${orOther}.`,
  }),
  disk: ({ model }) => ({
    line: `Studio couldn’t save what ${model} made: there is no space left on this device.`,
    fix: 'Free some space, then ask again.',
  }),
  // `INTERRUPTED` has to be the start of a sentence that can run on with “while”.
  interrupted: ({ model }) => ({
    line: `${INTERRUPTED} while ${model} was running.`,
    fix: 'Nothing else was lost.',
  }),
  // The message is already written for people and is passed on unchanged.
  tool: ({ message }) => ({
    line: message,
    fix: 'Check the connection, then ask again: Studio gets it once and keeps it.',
  }),
  // Told when the kind comes from a code alone. It names both settings without looking at the
  // message, unlike the exact failure for the same case.
  request: ({ model }) => ({
    line: `${model} read your words as an edit of the clip, and refused the length and shape picked here.`,
    fix: EDIT_FIX,
  }),
  // The status is shown when there is one; the fix is the same either way.
  provider: ({ by, model, record, orOther }) => ({
    line: `${by} had a problem running ${model}${record.status ? ` (HTTP ${record.status})` : ''}.`,
    fix: `Ask again${orOther}.`,
  }),
  unknown: ({ model, service, orOther }) => ({
    line: `${model} on ${service} failed.`,
    fix: `Ask again${orOther}.`,
  }),
}

/**
 * Tells a key that is absent or blocked, where the service has to be connected, from one that the
 * service turned down, where the key has to be checked or replaced.
 */
function keyLines({ record, message, service, model }: Told): LineAndFix {
  // The code is tested as well as the words, because the plain message “No key” does not fit the
  // pattern, which wants something between “no” and “key”. The dot in `isn.t` takes a straight or
  // a curly apostrophe.
  const missing =
    record.code === 'no_key' ||
    record.code === 'spend_blocked' ||
    /isn.t connected|no .* key|requests are turned off/i.test(message)
  if (missing) {
    return {
      line: `${service} isn’t connected, so ${model} couldn’t run.`,
      fix: `Connect ${service} in Settings › Accounts.`,
    }
  }
  return {
    line: `${service} didn’t accept your key, so ${model} didn’t run.`,
    fix: `Check or replace the ${service} key in Settings › Accounts.`,
  }
}

/**
 * Keyed by the word in the service’s message. The second form goes before “of real people”, which
 * is why a sound becomes “voices”.
 */
const ATTACHED: Record<string, readonly [one: string, many: string]> = {
  image: ['photo', 'photos'],
  video: ['clip', 'clips'],
  audio: ['sound', 'voices'],
}

/**
 * Explains a refused attachment. When another service can take the request, the line names the one
 * that refused and the fix offers the other first; if not, the fix is to remove the attachment or
 * change the model.
 */
function inputLines({
  message,
  who,
  model,
  service,
  sentIndex,
  elsewhere,
  orOther,
}: Told): LineAndFix {
  // “Input Image” is lowered to `image` to fit the keys above. A message without such words gives
  // an empty key, which has no entry, so the general “attachment” is used.
  const what = /input (image|video|audio)/i.exec(message)?.[1]?.toLowerCase() ?? ''
  const [one, many] = ATTACHED[what] ?? ['attachment', 'photos']
  const which = sentIndex === null ? 'one of your attachments' : `attachment ${sentIndex + 1}`
  return {
    line: `${possessive(who)} filter refused ${which} for ${model}${elsewhere ? ` through ${service}` : ''}.`,
    fix: elsewhere
      ? `Send it through ${elsewhere} on the price card, or remove that ${one}.`
      : `Remove that ${one} (${many} of real people are often refused)${orOther}.`,
  }
}

function modelLines({ message, id, service, model, other }: Told): LineAndFix {
  // If the service names an id other than the one expected, as `foo/bar` against `maker/other`,
  // the line quotes it, since the two disagree. If they are the same, or the message names none,
  // the line says that the model isn’t offered.
  const sent = idIn(message)
  // Left out when the model goes by its id, which would otherwise appear twice.
  const itsId = id && id !== model ? ` (${id})` : ''
  return {
    line:
      sent && sent !== id
        ? `${service} has no model “${sent}”, the id Studio sent for ${model}.`
        : `${service} doesn’t offer ${model}${itsId}.`,
    fix: `${other ? `Use ${other}` : 'Pick another model'}; Models › Add a model lists what ${service} runs now.`,
  }
}

/** The model that a service says it doesn’t have. */
function idIn(message: string) {
  // Looks for an id in quotes after words such as “model found for”; straight and curly quotes
  // both count.
  const quoted = /(?:model found for|endpoints found for|model)\s+["“']([^"”']+)["”']/i.exec(
    message,
  )
  // The unquoted form has to open the message and contain a slash, so an ordinary word before “is
  // not a valid model” is not taken for an id.
  const first = /^([\w.-]+\/[\w.:@-]+) is not a valid model/i.exec(message)
  // A full stop caught inside the quotes would make the id differ from the one sent, so it is cut
  // off.
  return (quoted ?? first)?.[1]?.replace(/\.$/, '')
}
