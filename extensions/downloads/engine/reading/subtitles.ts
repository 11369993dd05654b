import type { PageInfo } from '../types/info.ts'
import type { Subtitle } from '../types/read.ts'

/** Marks the captions that the site made in the language that is spoken. */
const SPOKEN = /-orig$/

/** The language of this computer’s texts: "de". */
export function personLanguage(): string {
  return primary(Intl.DateTimeFormat().resolvedOptions().locale)
}

/** Those in the wanted language first, then the English ones. */
export function subtitlesOf(info: PageInfo, want = personLanguage()): Subtitle[] {
  const own = Object.keys(info.subtitles ?? {}).filter((lang) => lang !== 'live_chat')
  const spoken = info.language ? primary(info.language) : undefined
  const auto = Object.keys(info.automatic_captions ?? {}).filter(
    (lang) => (SPOKEN.test(lang) || lang === spoken) && !own.includes(lang.replace(SPOKEN, '')),
  )
  const all: Subtitle[] = [
    ...own.map((lang) => ({ lang, name: languageName(lang) })),
    ...auto.map((lang) => ({ lang, name: languageName(lang), auto: true as const })),
  ]
  const weigh = ({ lang, auto }: Subtitle) => {
    const language = primary(lang)
    return (language === primary(want) ? 0 : language === 'en' ? 2 : 4) + (auto ? 1 : 0)
  }
  return all
    .filter(({ name, auto }, at) => {
      return all.findIndex((other) => other.name === name && other.auto === auto) === at
    })
    .sort((a, b) => weigh(a) - weigh(b))
}

function primary(language: string) {
  return (language.split(/[-_]/, 1)[0] ?? '').toLowerCase()
}

function languageName(lang: string): string {
  const names = new Intl.DisplayNames(['en'], { type: 'language', fallback: 'none' })
  // Sites add marks of their own, as in “en-uYU-mmqFLq8”.
  for (const code of [lang.replace(SPOKEN, ''), primary(lang)]) {
    try {
      const name = names.of(code)
      if (name) return name
    } catch {
      // No language’s code.
    }
  }
  return lang
}
