/*
 * Checks the way from a raw failure to the words a person reads. One table pins how texts become
 * records, a second how records or texts become explanations, and a third how error bodies are
 * reduced to code and message. Single tests cover the closing line of a run, the record carried by
 * an error, and the time taken on long repetitive input. Model, service and cost come in through
 * the context, so no request is sent.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { explain, saidExactly, whyLine } from './explain.ts'
import { failureOf, parseFailure } from './parse-failure.ts'
import { rawWords } from './raw-words.ts'
import type { Explanation, FailureContext, FailureRecord } from './types.ts'

/**
 * `content[2]` is the third part sent. Part 0 holds the words, so this is the second attachment:
 * `sentIndex` 1, told as “attachment 2”. The request id at the end stays in the record’s message
 * but is expected to be gone from `said`.
 */
const flagged = {
  code: 'InputImageSensitiveContentDetected',
  message:
    "The request failed because the input image 'content[2]' may contain sensitive information. Request id: 0217mock",
}
/**
 * A wrapper sentence that the parser has to take off: of the whole text, the record keeps the
 * maker `Kling`, the code `Blocked` from `[task.Blocked]`, and the message “Risk”.
 */
const wrapped = 'Invalid content detected. The generated content was flagged and rejected by'

// Texts and the records expected from them. Those that open with a service’s name keep that
// service; the others fall back to the one passed in. Braces that hold no valid JSON, as in
// “broken {json}”, leave the text whole.
for (const [text, record] of [
  [
    `OpenRouter: HTTP 400: ${JSON.stringify({ error: flagged })}`,
    { via: 'openrouter', status: 400, ...flagged },
  ],
  [
    'Runware: lumaai responded with HTTP 422. Additional information below.',
    {
      via: 'runware',
      status: 422,
      upstream: 'Luma',
      message: 'lumaai responded with HTTP 422. Additional information below.',
    },
  ],
  [
    'OpenRouter: Provider returned error (Google AI Studio): it is rate-limited upstream.',
    { via: 'openrouter', upstream: 'Google AI Studio', message: 'it is rate-limited upstream.' },
  ],
  [
    'Runware returned 400: Not one of the lengths (inputs.frameImages)',
    {
      via: 'runware',
      status: 400,
      parameter: 'inputs.frameImages',
      message: 'Not one of the lengths',
    },
  ],
  [
    `Runware: ${wrapped} klingai’s content moderation system: [task.Blocked] Risk`,
    { via: 'runware', upstream: 'Kling', code: 'Blocked', message: 'Risk' },
  ],
  [
    'Video generation failed: vidu responded with HTTP 403: AuditSubmitIllegal: no',
    {
      via: 'elevenlabs',
      status: 403,
      stage: 'job',
      upstream: 'Vidu',
      code: 'AuditSubmitIllegal',
      message: 'no',
    },
  ],
  [
    'Provider rejections: Google AI Studio: aspect_ratio: not supported',
    {
      via: 'elevenlabs',
      parameter: 'aspect_ratio',
      message: 'Provider rejections: Google AI Studio: aspect_ratio: not supported',
    },
  ],
  ['The field must be a number.', { via: 'elevenlabs', message: 'The field must be a number.' }],
  ['OpenRouter: ', { via: 'openrouter', message: 'OpenRouter:' }],
  ['broken {json}', { via: 'elevenlabs', message: 'broken {json}' }],
] as [string, FailureRecord][]) {
  // The title is cut at 70 characters because some rows carry a whole JSON body.
  test(`read: ${text.slice(0, 70)}`, () => {
    // Strict `deepEqual` compares the full record, so an extra key fails the row even when its
    // value is undefined.
    assert.deepEqual(parseFailure(text, 'elevenlabs'), record)
  })
}

/**
 * `more` is spread last and can replace the defaults, which the “No key” row uses to set `via` to
 * `studio`.
 */
const runwares = (message: string, more: Partial<FailureRecord> = {}): FailureRecord => ({
  via: 'runware',
  message,
  ...more,
})

// Failure, context, and the part of the explanation that matters for the row. A failure given as
// text also goes through the parser, with the context’s `via` as its fallback; a record goes
// straight to the choice of kind. Several rows differ in one value alone: `retryAfter` 90 against
// 0, or `bad_response` with and without a 404, which turns `provider` into `model`.
for (const [failure, context, words] of [
  [
    parseFailure(`HTTP 400: ${JSON.stringify(flagged)}`),
    {},
    {
      kind: 'input',
      by: 'ByteDance (through OpenRouter)',
      sentIndex: 1,
      line: 'ByteDance’s filter refused attachment 2 for M.',
      fix: 'Remove that photo (photos of real people are often refused).',
      said: "The request failed because the input image 'content[2]' may contain sensitive information.",
    },
  ],
  [
    parseFailure(`HTTP 400: ${JSON.stringify(flagged)}`),
    { both: true },
    {
      line: 'ByteDance’s filter refused attachment 2 for M through OpenRouter.',
      fix: 'Send it through Runware on the price card, or remove that photo.',
    },
  ],
  [
    'Runware: lumaai responded with HTTP 422. Additional information below.',
    { other: 'N' },
    {
      kind: 'attachment',
      line: 'Luma (through Runware) rejected the inputs for M (HTTP 422), without saying which.',
      fix: 'Use other photos or a shorter clip, or use N.',
    },
  ],
  [
    runwares('Invalid value for width parameter.', { code: 'invalidWidth', parameter: 'width' }),
    {},
    {
      kind: 'param',
      param: 'the shape (width)',
      line: 'Runware refused the shape (width) for M.',
      fix: 'Pick another shape and send it again.',
      detail: 'invalidWidth · Invalid value for width parameter.',
    },
  ],
  [
    runwares('Too Many Requests', { status: 429, retryAfter: 90 }),
    {},
    { line: 'M is busy on Runware: it asked to wait a minute.', fix: 'Ask again in a minute.' },
  ],
  [
    runwares('Too Many Requests', { status: 429, retryAfter: 0 }),
    {},
    { line: 'M is busy on Runware.', retryAfter: 0 },
  ],
  [
    'foo/bar is not a valid model ID',
    { id: 'maker/other' },
    {
      line: 'OpenRouter has no model “foo/bar”, the id Studio sent for M.',
      fix: 'Pick another model; Models › Add a model lists what OpenRouter runs now.',
    },
  ],
  [
    'video pixel count of content[3] must be greater than or equal to 407696',
    { via: 'runware' },
    {
      kind: 'attachment',
      sentIndex: 2,
      line: 'Runware refused attachment 3 for M: the clip is too small (it needs at least 407,696 pixels, about 640 × 640).',
    },
  ],
  [
    failureOf(Object.assign(new Error('ENOSPC: no space left'), { code: 'ENOSPC' }), 'runware'),
    {},
    {
      kind: 'disk',
      line: 'Studio couldn’t save what M made: there is no space left on this device.',
    },
  ],
  [
    '',
    { model: '' },
    { kind: 'unknown', line: 'The model on OpenRouter failed.', said: null, detail: '' },
  ],
  [
    runwares('No key', { via: 'studio', code: 'no_key' }),
    { via: 'runware' },
    { kind: 'key', line: 'Runware isn’t connected, so M couldn’t run.' },
  ],
  [
    runwares("Parameter 'duration' and Parameter 'foo' cannot be used together."),
    {},
    { line: 'Runware won’t take the length (duration) and “foo” together for M.' },
  ],
  [
    runwares('Missing required parameter', { parameter: 'width' }),
    {},
    {
      line: 'Runware refused M: the shape (width) is missing.',
      fix: 'Pick a shape and send it again.',
    },
  ],
  [
    'Runware: vidu responded with HTTP 403: AuditSubmitIllegal: no',
    {},
    { line: 'Vidu’s safety filter refused this request for M (through Runware).' },
  ],
  [runwares('There is no start or end keyframe', { status: 400 }), {}, { kind: 'param' }],
  [runwares('No such luck', { code: 'bad_response', status: 404 }), {}, { kind: 'model' }],
  [runwares('No such luck', { code: 'bad_response' }), {}, { kind: 'provider' }],
  [runwares('Gone', { code: 'constructor', stage: 'download' }), {}, { kind: 'download' }],
  [
    runwares('x', { status: 402, code: 'insufficientCredits' }),
    { both: true },
    {
      fix: 'Add money at my.runware.ai/wallet, then ask again, or send it through OpenRouter on the price card.',
    },
  ],
] as [FailureRecord | string, FailureContext, Partial<Explanation>][]) {
  // Rows that expect no line are named by their kind or their fix.
  test(`explain: ${words.line ?? words.kind ?? words.fix}`, () => {
    // The row’s context is spread after the default, so `model: ''` does replace M and brings out
    // “The model”.
    const explanation = explain(failure, { model: 'M', ...context })
    // Lays the expected words over the real explanation and compares the result with the
    // explanation itself. An expected value that differs shows up as a change; fields the row
    // leaves out are not checked.
    assert.deepEqual({ ...explanation, ...words }, explanation)
  })
}

test('the end of a run quotes the service and tells the cost', () => {
  // 450 characters are past the limit of 400, so the quote is cut and ends in “…”, and no full
  // stop is added after it.
  const long = explain(runwares('x'.repeat(450)), { model: 'M', charged: 0.4 })
  assert.equal(
    whyLine(long),
    `M on Runware failed. Runware said: “${'x'.repeat(400)}…” Charged $0.40.`,
  )
  // The same amount, but estimated: the words change from “Charged” to “may be charged”.
  const estimated = explain('', { charged: 0.4, estimated: true })
  assert.equal(estimated.cost, 'about $0.40 may be charged: it was already sent')
  // With an empty failure there is nothing to quote, so the cost follows the line directly.
  assert.equal(whyLine(explain('', {})), 'The model on OpenRouter failed. Not charged.')
})

// Compares by identity: `failureOf` has to hand back the very record on the error, not a copy or
// one parsed anew from the message “x”. The last check sets an exact failure that has its own line
// against one that only decides the kind.
test('an error’s own record is the one explained', () => {
  const failure = runwares('rate-limited upstream')
  assert.equal(failureOf(Object.assign(new Error('x'), { failure }), 'openrouter'), failure)
  assert.deepEqual([saidExactly(failure), saidExactly(runwares('new_sensitive'))], [true, false])
})

// Bodies may be text or objects. The word `INVALID` is expected as the code rather than the number
// 400 beside it, and a `detail` that is not text makes the whole body the message. The text “null”
// is valid JSON but still counts as words.
for (const [raw, words] of [
  ['', null],
  ['null', { message: 'null' }],
  [' plain words ', { message: 'plain words' }],
  ['{"error":"no"}', { message: 'no' }],
  [
    { error: { status: 'INVALID', code: 400, message: 'no', param: 'n' } },
    { code: 'INVALID', message: 'no', param: 'n' },
  ],
  [{ detail: 1 }, { message: '{"detail":1}' }],
] as const) {
  test(`raw words of ${JSON.stringify(raw)}`, () => assert.deepEqual(rawWords(raw), words))
}

// Guards the patterns against slow backtracking. The pieces are openings that a pattern may begin
// to match again and again without finishing, so the work could grow with the square of the
// length.
test('a whole page that repeats itself is read at once', () => {
  const started = performance.now()
  // 30,000 repeats make “add a ” a text of 180,000 characters. A new pattern with an open-ended
  // repeat deserves a piece of its own here.
  for (const words of ['add a ', 'no ', 'generated video ', '{ ', 'a_a_', "by x's ", ' '])
    explain(words.repeat(30_000), {})
  // One limit of two seconds for the seven texts together, not for each.
  assert.ok(performance.now() - started < 2_000)
})
