import { z } from 'zod'
import { PLAY_TOOLS } from '../play-tools.ts'

/** What runs once, and how it is named. */
const ONE_OFFS = [
  {
    name: /^install:[a-z0-9][a-z0-9.+-]*$/,
    words: 'An install is “install:” and the tool’s id, as lab.make_install answered it.',
  },
  {
    name: /^env:(python|node)$/,
    words: 'A package’s change is “env:” and the tool, as lab.add_package answered it.',
  },
  {
    name: /^file:[a-z0-9][a-z0-9.+-]*$/,
    words: 'A file’s go is “file:” and the tool that runs it, as lab.send_file answered it.',
  },
]

/** How the Lab’s functions name a session: a tool, or a program that runs once. */
export const SESSION_TOOL = z.union(
  [z.enum(PLAY_TOOLS), ...ONE_OFFS.map(({ name, words }) => z.string().regex(name, words))],
  // By itself a union says “Invalid input”.
  { error: ONE_OFFS.map(({ words }) => words).join(' ') },
)
