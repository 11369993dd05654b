import { TessaryError } from '#packages/contracts'

export function refused() {
  return new TessaryError('This link is no longer good.', {
    fix: 'Open the new link that the terminal shows.',
    status: 401,
  })
}

export function notAnswering() {
  return new TessaryError('The Tessary isn’t answering.', { fix: 'Try again.', status: 503 })
}

export function brokenOff() {
  return new TessaryError('The Tessary stopped before it answered.', {
    fix: 'Look whether it was done before you try again.',
    status: 503,
  })
}
