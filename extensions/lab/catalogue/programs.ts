import type { CatalogueTool } from '../engine/types/catalogue.ts'
import { installs, type Packages } from './installs.ts'

interface Program extends Packages {
  id: string
  name: string
  line: string
  mark?: string
  /** Its command and what Debian calls it, where that isn’t its id. */
  programs?: string[]
  /** What its version is asked with. */
  asks?: string
}

function program({ id, name, line, mark, programs = [id], asks, ...names }: Program) {
  const tool: CatalogueTool = {
    id,
    name,
    kind: 'program',
    line,
    programs,
    version: [programs[0] ?? id, asks ?? '--version'],
    install: installs(names),
  }
  return mark ? { ...tool, mark } : tool
}

/** They run in the Terminal. */
export const PROGRAM_ROWS: CatalogueTool[] = [
  program({
    id: 'git',
    name: 'Git',
    line: 'Keeps every version of your files',
    brew: 'git',
    apt: 'git',
    winget: 'Git.Git',
    scoop: 'git',
    page: 'https://git-scm.com/downloads',
  }),
  program({
    id: 'gh',
    name: 'GitHub CLI',
    line: 'Issues, pull requests and releases on GitHub',
    mark: 'github',
    brew: 'gh',
    apt: 'gh',
    winget: 'GitHub.cli',
    scoop: 'gh',
    page: 'https://cli.github.com',
  }),
  program({
    id: 'jq',
    name: 'jq',
    line: 'Picks things out of JSON',
    brew: 'jq',
    apt: 'jq',
    winget: 'jqlang.jq',
    scoop: 'jq',
    page: 'https://jqlang.org/download/',
  }),
  program({
    id: 'ripgrep',
    name: 'ripgrep',
    line: 'Finds words in many files at once',
    programs: ['rg'],
    brew: 'ripgrep',
    apt: 'ripgrep',
    winget: 'BurntSushi.ripgrep.MSVC',
    scoop: 'ripgrep',
    cargo: 'ripgrep',
    page: 'https://github.com/BurntSushi/ripgrep#installation',
  }),
  program({
    id: 'fd',
    name: 'fd',
    line: 'Finds files by their name',
    programs: ['fd', 'fdfind'],
    brew: 'fd',
    apt: 'fd-find',
    winget: 'sharkdp.fd',
    scoop: 'fd',
    cargo: 'fd-find',
    page: 'https://github.com/sharkdp/fd#installation',
  }),
  program({
    id: 'fzf',
    name: 'fzf',
    line: 'Picks from a list as you type',
    brew: 'fzf',
    apt: 'fzf',
    winget: 'junegunn.fzf',
    scoop: 'fzf',
    page: 'https://github.com/junegunn/fzf#installation',
  }),
  program({
    id: 'bat',
    name: 'bat',
    line: 'Shows a file in colours',
    programs: ['bat', 'batcat'],
    brew: 'bat',
    apt: 'bat',
    winget: 'sharkdp.bat',
    scoop: 'bat',
    cargo: 'bat',
    page: 'https://github.com/sharkdp/bat#installation',
  }),
  program({
    id: 'miller',
    name: 'Miller',
    line: 'Sorts, joins and counts the rows of CSV and JSON',
    programs: ['mlr'],
    brew: 'miller',
    apt: 'miller',
    page: 'https://miller.readthedocs.io/en/latest/installing-miller/',
  }),
  program({
    id: 'visidata',
    name: 'VisiData',
    line: 'Walks through big tables in the Terminal',
    programs: ['vd', 'visidata'],
    brew: 'visidata',
    apt: 'visidata',
    uv: 'visidata',
    page: 'https://www.visidata.org/install/',
  }),
  program({
    id: 'hyperfine',
    name: 'hyperfine',
    line: 'Measures how long a command takes',
    brew: 'hyperfine',
    apt: 'hyperfine',
    winget: 'sharkdp.hyperfine',
    scoop: 'hyperfine',
    cargo: 'hyperfine',
    page: 'https://github.com/sharkdp/hyperfine#installation',
  }),
  program({
    id: 'tmux',
    name: 'tmux',
    line: 'Several terminals in one, which stay',
    asks: '-V',
    brew: 'tmux',
    apt: 'tmux',
    page: 'https://github.com/tmux/tmux/wiki/Installing',
  }),
  program({
    id: 'neovim',
    name: 'Neovim',
    line: 'Edits text without a mouse',
    programs: ['nvim'],
    brew: 'neovim',
    apt: 'neovim',
    winget: 'Neovim.Neovim',
    scoop: 'neovim',
    page: 'https://github.com/neovim/neovim/blob/master/INSTALL.md',
  }),
  program({
    id: 'htop',
    name: 'htop',
    line: 'Shows what runs, and what it takes',
    brew: 'htop',
    apt: 'htop',
    page: 'https://htop.dev/downloads.html',
  }),
  program({
    id: 'ffmpeg',
    name: 'FFmpeg',
    line: 'Cuts and converts sound and video',
    asks: '-version',
    brew: 'ffmpeg',
    apt: 'ffmpeg',
    winget: 'Gyan.FFmpeg',
    scoop: 'ffmpeg',
    page: 'https://ffmpeg.org/download.html',
  }),
  program({
    id: 'imagemagick',
    name: 'ImageMagick',
    line: 'Changes many pictures at once',
    // Version 6 has no `magick`, and its `convert` is a program of Windows too, which changes disks.
    programs: ['magick', 'mogrify'],
    asks: '-version',
    brew: 'imagemagick',
    apt: 'imagemagick',
    winget: 'ImageMagick.ImageMagick',
    scoop: 'imagemagick',
    page: 'https://imagemagick.org/script/download.php',
  }),
  program({
    id: 'pandoc',
    name: 'Pandoc',
    line: 'Turns one kind of document into another',
    brew: 'pandoc',
    apt: 'pandoc',
    winget: 'JohnMacFarlane.Pandoc',
    scoop: 'pandoc',
    page: 'https://pandoc.org/installing.html',
  }),
]
