import { z } from 'zod'
import { PLAY_TOOLS } from '../play-tools.ts'

/** How the Lab’s functions name a session: a tool, or a program that runs once. */
export const SESSION_TOOL = z.union([
  z.enum(PLAY_TOOLS),
  z
    .string()
    .regex(
      /^install:[a-z0-9][a-z0-9.+-]*$/,
      'An install is “install:” and the tool’s id, as lab.make_install answered it.',
    ),
  z
    .string()
    .regex(
      /^env:(python|node)$/,
      'A package’s change is “env:” and the tool, as lab.add_package answered it.',
    ),
  z
    .string()
    .regex(
      /^file:[a-z0-9][a-z0-9.+-]*$/,
      'A file’s go is “file:” and the tool that runs it, as lab.send_file answered it.',
    ),
])
