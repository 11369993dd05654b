import type { Engine } from '#packages/engine'

/** An app that people can use: one off the rail that has no function either is still being built. */
export function appHere({ known, registry }: Pick<Engine, 'known' | 'registry'>, id: string) {
  const app = known.extensions.find((extension) => extension.id === id)
  return app?.rail !== 'hidden' || registry.list({ app: id }).length > 0 ? app : undefined
}
