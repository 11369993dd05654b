const API = 'https://api.github.com/'

/**
 * The steps of a path at GitHub, in small letters; undefined where one could lead elsewhere, and
 * for the address of another site, whose "//" has an empty step.
 */
export function routeOf(path: string): string[] | undefined {
  const isApi = path.toLowerCase().startsWith(API)
  const [place = ''] = (isApi ? path.slice(API.length) : path).replace(/^\/+/, '').split(/[?#]/, 1)
  const steps = place
    .replace(/\/+$/, '')
    .split('/')
    .map((step) => decoded(step)?.toLowerCase())
  return steps.every(isStep) ? steps : undefined
}

function isStep(step: string | undefined): step is string {
  return Boolean(step) && step !== '.' && step !== '..' && !/[/\\]/.test(step ?? '')
}

/** Undefined for a text with a broken percent escape. */
export function decoded(text: string): string | undefined {
  try {
    return decodeURIComponent(text)
  } catch {
    return undefined
  }
}
