import assert from 'node:assert/strict'
import { test } from 'node:test'
import { runwareRequest } from './runware-api.ts'
import { runwareFailure } from './runware-failure.ts'

const wrapped = {
  code: 'providerError',
  message: 'klingai responded with HTTP 400. Additional information below.',
  responseContent: '[task.Blocked] Risk control',
}

for (const [why, body, status, failure] of [
  [
    'the field that was refused',
    { code: 'invalidWidth', message: 'Invalid value for width parameter.', parameter: 'width' },
    400,
    {
      status: 400,
      code: 'invalidWidth',
      parameter: 'width',
      message: 'Invalid value for width parameter.',
    },
  ],
  [
    'the maker’s own code before Runware’s',
    wrapped,
    400,
    { status: 400, upstream: 'Kling', code: 'Blocked', message: 'Risk control' },
  ],
  [
    'how long to wait',
    { code: 'serviceOverloaded', message: 'Too many requests.', retryAfter: 9 },
    429,
    { status: 429, code: 'serviceOverloaded', message: 'Too many requests.', retryAfter: 9 },
  ],
] as [string, object, number, object][]) {
  test(`a failure of Runware tells ${why}`, async () => {
    const fetch = async () => Response.json({ errors: [body] }, { status })
    const error = await runwareRequest('key', [{ taskType: 'videoInference' }], { fetch }).catch(
      (error) => error,
    )
    assert.deepEqual(runwareFailure(error, 'job'), { via: 'runware', stage: 'job', ...failure })
  })
}
