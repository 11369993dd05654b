/** What the person reads of pandoc while it is fetched, or after that failed. */
export function pandocLine(): string | undefined {
  return undefined
}

/** What a way says when its first use fetches pandoc. */
export function firstPull(): string | undefined {
  return undefined
}
