const CARDS = ['card.json', 'origin.json', 'predict.py']

/** A kept file’s name on its shelf: its own, unless the Lab writes one of that name beside it. */
export function shelfFileName(name: string): string {
  return CARDS.includes(name.toLowerCase()) ? `kept-${name}` : name
}
