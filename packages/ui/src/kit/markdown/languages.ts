import type { LanguageRegistration } from 'shiki/core'

type Grammar = () => Promise<{ default: LanguageRegistration[] }>

/** Those that people are shown, by the names that stand at a code block. Each is loaded on its own. */
const GRAMMARS: [names: string, load: Grammar][] = [
  ['bat cmd', () => import('shiki/langs/bat.mjs')],
  ['c h', () => import('shiki/langs/c.mjs')],
  ['cpp c++ cc hpp', () => import('shiki/langs/cpp.mjs')],
  ['csharp c# cs', () => import('shiki/langs/csharp.mjs')],
  ['css', () => import('shiki/langs/css.mjs')],
  ['dart', () => import('shiki/langs/dart.mjs')],
  ['diff patch', () => import('shiki/langs/diff.mjs')],
  ['docker dockerfile', () => import('shiki/langs/docker.mjs')],
  ['elixir ex exs', () => import('shiki/langs/elixir.mjs')],
  ['go golang', () => import('shiki/langs/go.mjs')],
  ['graphql gql', () => import('shiki/langs/graphql.mjs')],
  ['haskell hs', () => import('shiki/langs/haskell.mjs')],
  ['html htm', () => import('shiki/langs/html.mjs')],
  ['ini env properties conf', () => import('shiki/langs/ini.mjs')],
  ['java', () => import('shiki/langs/java.mjs')],
  ['javascript js mjs cjs', () => import('shiki/langs/javascript.mjs')],
  ['json jsonc json5 jsonl', () => import('shiki/langs/jsonc.mjs')],
  ['julia jl', () => import('shiki/langs/julia.mjs')],
  ['kotlin kt kts', () => import('shiki/langs/kotlin.mjs')],
  ['latex tex', () => import('shiki/langs/latex.mjs')],
  ['lua', () => import('shiki/langs/lua.mjs')],
  ['makefile make', () => import('shiki/langs/make.mjs')],
  ['markdown md', () => import('shiki/langs/markdown.mjs')],
  ['perl pl', () => import('shiki/langs/perl.mjs')],
  ['php', () => import('shiki/langs/php.mjs')],
  ['powershell ps1 pwsh', () => import('shiki/langs/powershell.mjs')],
  ['python py', () => import('shiki/langs/python.mjs')],
  ['r', () => import('shiki/langs/r.mjs')],
  ['ruby rb', () => import('shiki/langs/ruby.mjs')],
  ['rust rs', () => import('shiki/langs/rust.mjs')],
  ['scala', () => import('shiki/langs/scala.mjs')],
  ['scss sass', () => import('shiki/langs/scss.mjs')],
  ['shellscript shell bash sh zsh console', () => import('shiki/langs/shellscript.mjs')],
  ['sql', () => import('shiki/langs/sql.mjs')],
  ['swift', () => import('shiki/langs/swift.mjs')],
  ['toml', () => import('shiki/langs/toml.mjs')],
  ['tsx jsx', () => import('shiki/langs/tsx.mjs')],
  ['typescript ts mts cts', () => import('shiki/langs/typescript.mjs')],
  ['vue', () => import('shiki/langs/vue.mjs')],
  ['xml svg plist', () => import('shiki/langs/xml.mjs')],
  ['yaml yml', () => import('shiki/langs/yaml.mjs')],
]

/** How to load a language: "ts". Undefined for one that has no colours here. */
export function grammarOf(language: string): Grammar | undefined {
  const name = language.toLowerCase()
  return GRAMMARS.find(([names]) => names.split(' ').includes(name))?.[1]
}
