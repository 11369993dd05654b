/** Answers the line of a place, from 1. Quick as long as the places asked for come in order. */
export function lineCounter(text: string): (at: number) => number {
  // Kept between calls: a library may be one line of 1 MB, read to its end at each search.
  const endFrom = (start: number) => {
    const end = text.indexOf('\n', start)
    return end < 0 ? text.length : end
  }
  let line = 1
  let start = 0
  let end = endFrom(start)

  return (at) => {
    if (at < start) {
      line = 1
      start = 0
      end = endFrom(start)
    }
    while (end < at && end < text.length) {
      line++
      start = end + 1
      end = endFrom(start)
    }
    return line
  }
}
