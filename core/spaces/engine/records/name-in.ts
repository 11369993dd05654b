/** Never taken for a name, though titles write them large. */
const COMMON = new Set(
  [
    'a an the and or but if of in on at to for from by with about into over after before under',
    'this that these those what when where why how who which whose is are was were be do does did',
    'can could should would will shall may might must my your our their his her its me we you they',
    'it i new best first last next more most some any every each all no not one two three ten here',
    'there yes ok okay please make help write tell show find give get add put try use draft plan',
    'list summary notes untitled chat page project dashboard picture image video sound file',
  ].flatMap((line) => line.split(' ')),
)

const QUOTED = /[“"‘']([^”"’']{2,40})[”"’']/u
const CAPITALISED = /(?<!\p{L})\p{Lu}[\p{L}’'-]{2,}/gu

/** The name that a title holds: a client, a place, a product. What stands in quotes comes first. */
export function nameIn(title: string): string | undefined {
  const quoted = QUOTED.exec(title)?.[1]?.trim()
  if (quoted && /\p{L}/u.test(quoted)) return quoted

  const start = title.search(/\S/)
  const names = [...title.matchAll(CAPITALISED)]
    .map(({ 0: word, index }) => ({ name: word.replace(/[’']s$/, ''), leads: index === start }))
    .filter(({ name }) => !COMMON.has(name.toLowerCase()))
  // Any word is written large where a title begins.
  const sure = names.filter(({ leads }) => !leads)
  return (sure.length > 0 ? sure : names).reduce<string | undefined>(
    (longest, { name }) => (longest && longest.length >= name.length ? longest : name),
    undefined,
  )
}
