import { changed, spaces } from './bound.ts'

/** Gives what tells the window of each space whose folder went away or came back since the last call. */
export function tellAway(): () => void {
  let away = awaySpaces()
  return () => {
    const before = away
    away = awaySpaces()
    for (const id of before.symmetricDifference(away)) changed(id)
  }
}

function awaySpaces(): Set<string> {
  const { files } = spaces()
  return new Set(files.spaces.all().flatMap(({ id }) => (files.isAway(id) ? id : [])))
}
