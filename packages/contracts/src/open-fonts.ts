import type { FontKind } from './fonts.ts'

/*
 * The open fonts that a theme can have without their being installed. Their files come from one
 * commit of a public repository, and are taken only with the size and hash that stand here.
 */

/** A file of a font at the pinned commit. */
export interface FontFile {
  name: string
  url: string
  /** Its exact size. */
  bytes: number
  /** Its git blob hash; empty while it isn’t known. */
  blob: string
  style?: 'normal' | 'italic'
}

export interface OpenFont {
  /** Names its folder in the home, and the font in routes. */
  id: string
  family: string
  kind: FontKind
  line: string
  licence: { name: string; file: FontFile }
  files: FontFile[]
  /** The lightest and the heaviest. */
  weights: [number, number]
  /** A page with its files. */
  source: string
  /** Where its makers keep it, and the commit that its files were built from. */
  upstream: { repo: string; commit: string }
  /** The day on which this was read from its sources. */
  read: string
}

/**
 * The commit, and the git blob hash of each file there by its path below `ofl` ("inter/OFL.txt"). Both
 * are empty until somebody reads them from the repository: a font without them can’t be got.
 */
export const OPEN_FONTS_COMMIT = ''
const BLOBS: Record<string, string> = {}

const REPOSITORY = 'https://github.com/google/fonts'
const RAW = 'https://raw.githubusercontent.com/google/fonts'
const OFL = 'SIL Open Font License 1.1'
const READ = '6 Nov 2026'

export const OPEN_FONTS: readonly OpenFont[] = [
  {
    id: 'inter',
    family: 'Inter',
    kind: 'text',
    line: 'A sans for screens, by Rasmus Andersson',
    licence: { name: OFL, file: file('inter', 'OFL.txt', 4377) },
    files: [
      file('inter', 'Inter[opsz,wght].ttf', 876576, 'normal'),
      file('inter', 'Inter-Italic[opsz,wght].ttf', 906596, 'italic'),
    ],
    weights: [100, 900],
    source: pageOf('inter'),
    upstream: { repo: 'https://github.com/rsms/inter', commit: '' },
    read: READ,
  },
  {
    id: 'source-serif-4',
    family: 'Source Serif 4',
    kind: 'text',
    line: 'A serif for reading, by Adobe',
    licence: { name: OFL, file: file('sourceserif4', 'OFL.txt', 4400) },
    files: [
      file('sourceserif4', 'SourceSerif4[opsz,wght].ttf', 1209508, 'normal'),
      file('sourceserif4', 'SourceSerif4-Italic[opsz,wght].ttf', 855432, 'italic'),
    ],
    weights: [200, 900],
    source: pageOf('sourceserif4'),
    upstream: { repo: 'https://github.com/adobe-fonts/source-serif', commit: '' },
    read: READ,
  },
  {
    id: 'ibm-plex-sans',
    family: 'IBM Plex Sans',
    kind: 'text',
    line: 'IBM’s sans, by Mike Abbink and Bold Monday',
    licence: { name: OFL, file: file('ibmplexsans', 'OFL.txt', 4456) },
    files: [
      file('ibmplexsans', 'IBMPlexSans[wdth,wght].ttf', 537244, 'normal'),
      file('ibmplexsans', 'IBMPlexSans-Italic[wdth,wght].ttf', 599624, 'italic'),
    ],
    weights: [100, 700],
    source: pageOf('ibmplexsans'),
    upstream: { repo: 'https://github.com/IBM/plex', commit: '' },
    read: READ,
  },
  {
    id: 'jetbrains-mono',
    family: 'JetBrains Mono',
    kind: 'code',
    line: 'A mono for code, by JetBrains',
    licence: { name: OFL, file: file('jetbrainsmono', 'OFL.txt', 4399) },
    files: [
      file('jetbrainsmono', 'JetBrainsMono[wght].ttf', 187208, 'normal'),
      file('jetbrainsmono', 'JetBrainsMono-Italic[wght].ttf', 191556, 'italic'),
    ],
    weights: [100, 800],
    source: pageOf('jetbrainsmono'),
    upstream: { repo: 'https://github.com/JetBrains/JetBrainsMono', commit: '' },
    read: READ,
  },
  {
    id: 'fira-code',
    family: 'Fira Code',
    kind: 'code',
    line: 'A mono with ligatures, by Nikita Prokopov',
    licence: { name: OFL, file: file('firacode', 'OFL.txt', 4391) },
    files: [file('firacode', 'FiraCode[wght].ttf', 260364, 'normal')],
    weights: [300, 700],
    source: pageOf('firacode'),
    upstream: { repo: 'https://github.com/tonsky/FiraCode', commit: '' },
    read: READ,
  },
]

/** What is kept of a font on the disk. */
export function keptFiles({ files, licence }: Pick<OpenFont, 'files' | 'licence'>): FontFile[] {
  return [...files, licence.file]
}

function file(folder: string, name: string, bytes: number, style?: FontFile['style']): FontFile {
  const url = [RAW, OPEN_FONTS_COMMIT, 'ofl', folder, encodeURIComponent(name)].join('/')
  const blob = BLOBS[`${folder}/${name}`] ?? ''
  return { name, url, bytes, blob, ...(style && { style }) }
}

function pageOf(folder: string) {
  return `${REPOSITORY}/tree/${OPEN_FONTS_COMMIT || 'main'}/ofl/${folder}`
}
