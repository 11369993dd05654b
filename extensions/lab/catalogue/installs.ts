import type { CatalogueTool, InstallStep } from '../engine/types/catalogue.ts'

/** What a tool is called where it can be had. */
export interface Packages {
  /** On Macs, and on Linux where Homebrew is there. */
  brew?: string
  /** Homebrew’s for a Mac alone. */
  cask?: string
  /** Debian’s and Ubuntu’s. */
  apt?: string
  winget?: string
  scoop?: string
  uv?: string
  npm?: string
  cargo?: string
  /** Its makers’ own line for a Mac or Linux. */
  script?: string
  /** Where its makers offer it. */
  page: string
}

/** The ways to install a tool, best first: one that asks for no administrator before one that does. */
export function installs(names: Packages): CatalogueTool['install'] {
  const { brew, cask, apt, winget, scoop, uv, npm, cargo, script } = names
  const anywhere = {
    uv: uv && ['uv', 'tool', 'install', uv],
    npm: npm && ['npm', 'install', '-g', npm],
    cargo: cargo && ['cargo', 'install', '--locked', cargo],
  }
  const page = { download: names.page }
  const formula = brew && ['brew', 'install', brew]
  const own = script && ['sh', '-c', script]
  return {
    darwin: steps({
      brew: cask ? ['brew', 'install', '--cask', cask] : formula,
      ...anywhere,
      script: own,
      page,
    }),
    linux: steps({
      brew: formula,
      apt: apt && ['sudo', 'apt-get', 'install', '-y', apt],
      ...anywhere,
      script: own,
      page,
    }),
    win32: steps({
      winget: winget && ['winget', 'install', '--exact', '--id', winget],
      scoop: scoop && ['scoop', 'install', scoop],
      ...anywhere,
      page,
    }),
  }
}

function steps(ways: Record<string, InstallStep | '' | undefined>): Record<string, InstallStep> {
  const there = Object.entries(ways).filter((way): way is [string, InstallStep] => Boolean(way[1]))
  return Object.fromEntries(there)
}
