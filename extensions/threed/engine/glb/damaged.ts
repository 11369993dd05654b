import { TessaryError } from '#packages/contracts'

export function damaged(detail?: string) {
  return new TessaryError('That model’s file is damaged.', { detail, status: 409 })
}
