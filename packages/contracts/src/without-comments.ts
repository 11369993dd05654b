/**
 * An escaped quote begins no string. Of those that nothing ends each would otherwise read on to the
 * end of the file.
 */
const STRING = /\\.|(["'])(?:\\.|(?!\1)[^\\\n])*\1/.source

/**
 * Strings are matched too, so that what looks like a comment in one stays: `accept="image/*"`. In
 * CSS an address needs no quotes, and only the long form is a comment.
 */
const CSS = new RegExp(String.raw`${STRING}|url\([^"')]{0,2000}\)|\/\*.*?(?:\*\/|$)`, 'gis')
/** Words on a screen stand without quotes: "http://…" and "image/*" are no comments there either. */
const CODE = new RegExp(
  String.raw`${STRING}|\`(?:\\.|[^\\\`])*\`|(?<!\w)\/\*.*?(?:\*\/|$)|(?<![:"'\`])\/\/[^\n]*`,
  'gs',
)

/** The text with blanks for its comments, so that lines and places stay true. */
export function withoutComments(text: string, kind: 'css' | 'ts' | 'tsx'): string {
  return text.replace(kind === 'css' ? CSS : CODE, (part) =>
    part.startsWith('/') ? part.replace(/[^\r\n]/g, ' ') : part,
  )
}
