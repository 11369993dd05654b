/*
 * Failures that services write in words of their own, each seen from one of them. The first match
 * holds, before any code or status: it is the surest sign of what happened.
 */

import { fieldWords } from './fields.ts'
import type { LineAndFix, Told } from './told.ts'
import type { FailureKind } from './types.ts'
import { EDIT_FIX, LENGTHEN_FIX, possessive } from './wording.ts'

/**
 * An entry without `tell` still decides the kind, and the general line of that kind is then told.
 * Keep the `g` flag off `words`: `exec` would start the next search where the last one stopped,
 * and `match` would drop the groups that some `tell` functions read.
 */
export interface ExactFailure {
  words: RegExp
  kind: FailureKind
  /** The request field that it is about. */
  field?: string
  /** Its own line and fix; else those of its kind. */
  tell?: (told: Told) => LineAndFix
}

/**
 * Order matters where two entries fit one message, so the narrower one stands first. A text with
 * both “video extension” and `TaskTypeConstraint` is told as an extension, and the clash of
 * first/last frames with keyframes comes before the general clash of two parameters.
 */
export const EXACT_FAILURES: readonly ExactFailure[] = [
  {
    words: /Conflicting '?taskUUID'?|'?taskUUID'? has already been used/i,
    kind: 'provider',
    tell: ({ service, model }) => ({
      line: `${service} turned ${model} away: it had seen this request’s id before. That is ours to fix, not yours.`,
      fix: 'Ask again: it goes with a new id.',
    }),
  },
  {
    words: /output video may be related to copyright/i,
    kind: 'output',
    // `who` is the bare name of the upstream maker or, without one, of the service. `by` can read
    // “Luma (through Runware)”, which takes no possessive.
    tell: ({ who, model, orOther }) => ({
      line: `${possessive(who)} filter flagged the video ${model} made as possibly copyrighted.`,
      fix: `Reword it, leaving out characters, brands and well-known scenes${orOther}.`,
    }),
  },
  {
    words:
      /(video|image) pixel count[^.]*?(?:greater than or equal to|at least)\s+(\d{1,3}(?:,\d{3})+|\d+)/i,
    kind: 'attachment',
    tell: tooSmall,
  },
  {
    words: /identified your task as video extension/i,
    kind: 'request',
    // The message is read a second time here, since the pattern shows that the clip was to be
    // extended but not which setting was refused.
    tell: ({ model, who, message }) => ({
      line: `${model} read your words as making the clip longer, so ${who} refused the ${shapeOrLength(message)} picked here: a longer clip keeps the clip’s own.`,
      fix: LENGTHEN_FIX,
    }),
  },
  {
    words: /identified your task as video editing|TaskTypeConstraint/i,
    kind: 'request',
    // The second alternative catches the bare code when it stands in the message. Such a text may
    // name no field, and `shapeOrLength` then answers with both.
    tell: ({ model, who, message }) => ({
      line: `${model} read your words as an edit of the clip, so ${who} refused the ${shapeOrLength(message)} picked here: an edit keeps the clip’s own.`,
      fix: EDIT_FIX,
    }),
  },
  {
    words: /responded with HTTP\s*\.\s*Additional information below/i,
    kind: 'provider',
    // Fits a report whose status number is blank: nothing but optional space stands between “HTTP”
    // and the full stop.
    tell: ({ by, model, orOther }) => ({
      line: `${by} had a problem running ${model}, and didn’t say what.`,
      fix: `Ask again${orOther}.`,
    }),
  },
  {
    words: /responded with HTTP 422\b/i,
    kind: 'attachment',
    tell: ({ by, model, orOther }) => ({
      line: `${by} rejected the inputs for ${model} (HTTP 422), without saying which.`,
      fix: `Use other photos or a shorter clip${orOther}.`,
    }),
  },
  {
    words: /AuditSubmitIllegal/,
    kind: 'refused',
    // Fits when the word is still in the message. When it was read out as the record’s code, as in
    // “vidu responded with HTTP 403: AuditSubmitIllegal: no”, the general line for `refused` is
    // told instead.
    tell: ({ who, model, upstream, service, orOther }) => ({
      line: `${possessive(who)} filter refused what was sent to ${model}${upstream ? ` (through ${service})` : ''}: the words or a photo, before anything was made.`,
      fix: `Reword it, or change the photo${orOther}.`,
    }),
  },
  {
    words: /exceeded your current quota/i,
    kind: 'busy',
    // Without a known upstream, `by` would be the service alone and would put the quota on the
    // wrong party, so the line speaks of the provider behind it.
    tell: ({ by, model, upstream, service, orOther }) => ({
      line: `${upstream ? by : `The provider behind ${service}`} is over its own quota for ${model}: that is theirs, not your credit.`,
      fix: `Ask again later${orOther}.`,
    }),
  },
  {
    words: /rate-limited upstream/i,
    kind: 'busy',
    tell: ({ by, model, orOther }) => ({
      line: `${by} is limiting how often ${model} runs right now, and didn’t say for how long.`,
      fix: `Ask again in a minute${orOther}.`,
    }),
  },
  {
    words: /completed with no output/i,
    kind: 'output',
    tell: ({ model, upstream, orOther }) => ({
      line: `${model} finished without a video: ${upstream ? possessive(upstream) : 'its provider’s'} filter probably removed it.`,
      fix: `Reword it, or change the photo${orOther}.`,
    }),
  },
  {
    words: /always renders an audio track|generate_audio cannot be set to false/i,
    kind: 'param',
    field: 'generate_audio',
    // The entry’s own `field` wins over a parameter in the record, so the explanation names the
    // sound even when the service named no field.
    tell: ({ by, model }) => ({
      line: `${by} refused sound off for ${model}: it always makes sound.`,
      fix: 'Turn the sound on and send it again.',
    }),
  },
  {
    words: /frameImages\.frame'? parameter\. Frame must be [^.]*?between 0 and (\d+)/i,
    kind: 'param',
    field: 'frameImages.frame',
    // The group holds the upper bound: “between 0 and 120” puts 120 in the line as the last frame.
    tell: ({ by, model, match }) => ({
      line: `${by} refused a keyframe’s place for ${model}: it’s past the clip’s last frame (${match[1]}).`,
      fix: 'Move that keyframe earlier, or make the clip longer, and send it again.',
    }),
  },
  {
    words:
      /frameImages \(first\/last\)'? and Parameter 'frameImages \(keyframes\)'? cannot be used together/i,
    kind: 'param',
    field: 'frameImages',
    tell: ({ by, model }) => ({
      line: `${by} refused ${model}: a start or end frame and keyframes can’t go together.`,
      fix: 'Use either the start and end frames or keyframes, not both, and send it again.',
    }),
  },
  {
    words: /Parameter '([^']+)' and Parameter '([^']+)' cannot be used together/i,
    kind: 'param',
    // Both names come from the message and are put in our words one by one: `duration` becomes
    // “the length (duration)”, while an unlisted `foo` stays “foo” in quotes.
    tell: ({ by, model, match, orOther }) => ({
      line: `${by} won’t take ${fieldWords(match[1])?.words} and ${fieldWords(match[2])?.words} together for ${model}.`,
      fix: `Leave one of them out and send it again${orOther}.`,
    }),
  },
  {
    words: /Missing required parameter/i,
    kind: 'param',
    // The field’s advice is written for a wrong value, so “Pick another shape” is turned into
    // “Pick a shape” for one that was not given. Advice without “another” stays as it is, and an
    // unnamed field gets general words.
    tell: ({ by, model, field, orOther }) => ({
      line: `${by} refused ${model}: ${field?.words ?? 'a setting it needs'} is missing.`,
      fix: `${field?.change.replace(' another ', ' a ') ?? 'Change the settings'} and send it again${orOther}.`,
    }),
  },
  {
    words: /cannot be used with the chat\/completions endpoint/i,
    kind: 'model',
    // Takes `other` and not `orOther`, because the model’s name opens the sentence here and
    // `orOther` begins with a comma.
    tell: ({ model, service, other }) => ({
      line: `Studio sent ${model} the wrong way: ${service} runs it as an image model, not through chat.`,
      fix: `${other ? `Try ${other}` : 'Pick another model'} for now: this one is Studio’s to fix, not yours.`,
    }),
  },
  {
    words: /has no sound to transcribe/i,
    kind: 'attachment',
    tell: ({ model }) => ({
      line: `The clip has no sound, so ${model} had nothing to write down.`,
      fix: 'Pick a clip with sound.',
    }),
  },
  {
    words: /^Provider returned error\.?$/i,
    kind: 'provider',
    // Anchored at both ends, so it fits only when the service said nothing more. A message with a
    // reason after these words goes on to the later entries.
    tell: ({ service, model, orOther }) => ({
      line: `The provider behind ${service} returned an error for ${model}, without saying what.`,
      fix: `Ask again${orOther}.`,
    }),
  },
  {
    words:
      /input image violates|Responsible AI practices|input (?:image|video|audio)\b[^.]*not compliant/i,
    kind: 'input',
  },
  {
    words:
      /risk control system|blocked this request through content moderation|content management policy|Request Moderated \(Moderation Reasons/i,
    kind: 'refused',
  },
  {
    words: /Green net check rejected|Content Moderated \(Moderation Reasons|new_sensitive/i,
    kind: 'output',
  },
]

/**
 * Relies on both groups of its entry’s pattern: what was measured, and the least number of pixels.
 * For 407696 the root is about 638.5, which is rounded up to the next ten, so the line says
 * “407,696 pixels, about 640 × 640”.
 */
function tooSmall({ by, model, match, sentIndex, orOther }: Told): LineAndFix {
  const video = match[1]?.toLowerCase() === 'video'
  // `Number('407,696')` is NaN, so the commas go first. The pattern tries the grouped form before
  // plain digits; the other way round it would stop at 407.
  const pixels = Number(match[2]?.replaceAll(',', ''))
  // Rounded up and not to the nearest ten, so that a square of this side does reach the minimum:
  // 640 × 640 is 409,600.
  const side = Math.ceil(Math.sqrt(pixels) / 10) * 10
  // `sentIndex` counts from zero and people count from one; null means that the message pointed at
  // no attachment.
  const which = sentIndex === null ? 'one of your attachments' : `attachment ${sentIndex + 1}`
  return {
    line: `${by} refused ${which} for ${model}: the ${video ? 'clip' : 'photo'} is too small (it needs at least ${pixels.toLocaleString('en-US')} pixels, about ${side} × ${side}).`,
    fix: `Use a bigger ${video ? 'clip (480p or more)' : 'photo'}, or upscale it first${orOther}.`,
  }
}

/** What the person picked and the model refused, by the fields that its message names. */
function shapeOrLength(message: string) {
  // The backticks are part of the search, so the plain word “ratio” in a sentence does not count
  // as the field’s name.
  const shape = message.includes('`ratio`')
  const length = message.includes('`duration`')
  // Equal means both named or neither. With neither there is nothing to choose by, so both are
  // mentioned.
  if (shape === length) return shape ? 'shape and length' : 'length and shape'
  return shape ? 'shape' : 'length'
}
