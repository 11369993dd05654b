import type { LibraryModel } from '#packages/models'
import { platformWords } from '#packages/os'
import { models } from '../bound.ts'
import { provOf } from '../month/provider-record.ts'
import type { Badge, Views } from '../types.ts'

/** One for each connection that runs the model. */
export function badgesOf({ providers }: LibraryModel, views: Views): Badge[] {
  return [...new Set(providers)].map((id) => provOf(id, views))
}

/** Where a badge’s runs go, in words. */
export function howOf({ id, kind, name }: Badge): string {
  const { who, providers } = models().core
  switch (kind) {
    case 'plan': {
      const account = who.helpers().find((helper) => helper.id === id)?.account ?? name
      return `Your ${account} plan · Design, Code, Lab, Extensions`
    }
    case 'mac':
      return `On this ${platformWords().computer}`
    case 'address': {
      const host = URL.parse(providers.get(id)?.address ?? '')?.host
      return host ? `Your server · ${host}` : 'Your server'
    }
    case 'key':
      return 'Your key'
  }
}
