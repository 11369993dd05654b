/*
 * Turns two tables of space-separated codes into one lookup from code to meaning, built once when
 * the module loads. The first table gives a code its kind; the second gives it the kind `param`
 * and the request field at fault. So `ENOSPC` yields `{ kind: 'disk' }`, and `invalidWidth` yields
 * `{ kind: 'param', field: 'width' }`.
 */
import type { FailureKind } from './types.ts'

interface CodeMeaning {
  kind: FailureKind
  /** The request field that the code is about. */
  field?: string
}

/**
 * Keep exactly one space between codes: two in a row would put an empty string in the map as a
 * code. Keys are compared as spelled, so `not_found` is in the map and `NOT_FOUND` is not.
 */
const BY_KIND: Partial<Record<FailureKind, string>> = {
  key: 'authentication invalidApiKey missingApiKey no_key spend_blocked',
  money: 'payment_required token_limit_exceeded insufficientCredits',
  limit: 'over_limit',
  setup: 'uploads_missing',
  refused:
    'permission_denied content_policy_violation refusal contentModeration InputTextSensitiveContentDetected SAFETY PROHIBITED_CONTENT moderation_blocked AuditSubmitIllegal',
  output:
    'OutputImageSensitiveContentDetected OutputVideoSensitiveContentDetected OutputAudioSensitiveContentDetected',
  input:
    'InputImageSensitiveContentDetected InputVideoSensitiveContentDetected InputAudioSensitiveContentDetected',
  attachment:
    'payload_too_large invalid_image image_too_large image_too_small unsupported_image_format image_not_found image_download_failed',
  param: 'invalid_request unprocessable',
  model: 'not_found invalidModel modelNotFound unsupportedModel invalidAIR',
  busy: 'rate_limit_exceeded provider_overloaded providerRateLimitExceeded serviceOverloaded',
  timeout: 'timeout timeoutProvider',
  provider: 'provider_unavailable server bad_response',
  request: 'TaskTypeConstraint',
  empty: 'empty',
  interrupted: 'interrupted',
  tool: 'tool',
  disk: 'ENOSPC',
}

/**
 * These go into the map last, so a code listed in both tables would take its meaning from here.
 */
const BY_FIELD: Record<string, string> = {
  prompt: 'invalid_prompt string_too_long context_length_exceeded',
  width: 'invalidWidth',
  height: 'invalidHeight',
  duration: 'invalidDuration',
  positivePrompt: 'invalidPositivePrompt',
  frameImages: 'invalidFrameImages',
}

/** What the codes and error types of the services, of their models and of Studio mean. */
export const CODES: ReadonlyMap<string, CodeMeaning> = new Map([
  ...Object.entries(BY_KIND).flatMap(([kind, codes]) =>
    codes.split(' ').map((code) => [code, { kind: kind as FailureKind }] as const),
  ),
  ...Object.entries(BY_FIELD).flatMap(([field, codes]) =>
    codes.split(' ').map((code) => [code, { kind: 'param', field }] as const),
  ),
])
