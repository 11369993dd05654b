import { type ModelsCore, ROLE_DEFAULTS } from '#packages/models'

/** What one message and one picture cost through OpenRouter, in US dollars; null when not known. */
export function prices({ library }: Pick<ModelsCore, 'library'>) {
  const priceOf = (id: string) =>
    library.run(id)?.price?.usd ?? library.resolve(id)?.price?.usd ?? null
  const painter = library
    .all()
    .find(({ section, defaultIn }) => section === 'image' && defaultIn.includes('studio'))
  return {
    message: priceOf(library.forRole('agent')?.id ?? ROLE_DEFAULTS.agent),
    picture: painter ? priceOf(painter.id) : null,
  }
}
