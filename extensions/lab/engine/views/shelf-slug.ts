const MOST = 110

/** Words as a name on a shelf, with room for a number: "Bert (mini)" is "Bert-mini". Empty when none of it can be one. */
export function shelfSlug(words: string): string {
  const name = words
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^A-Za-z0-9._-]+/g, '-')
    .replace(/^[^A-Za-z0-9]+/, '')
    .slice(0, MOST)
    .replace(/[-.]+$/, '')
  return name.toLowerCase() === 'hf' ? `${name}-1` : name
}
