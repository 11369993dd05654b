import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { FILE_TOOLS, fileSettingsOf } from '../catalogue/tools.ts'
import { FILE_JOB, nameInWords } from '../engine/functions/files/file-hooks.ts'
import { runSendFile } from '../engine/functions/files/send-file.ts'
import { SENT_FILE } from '../engine/functions/files/sent-file.ts'

const RUNNERS = FILE_TOOLS.filter((tool) => fileSettingsOf(tool)?.execute?.length)
const size = z.number().int().positive().optional()

export const fn = defineFunction({
  name: 'lab.send_file',
  tier: 'action',
  says: 'Run a file of Lab’s Documents (documents/…) or a tool’s untitled one (scratch/<tool>/<name>) with its tool’s Execute (python: uv run on the bench, node, terminal: a .sh typed on the Terminal as sh and its path, go: go run, rust: rustc then the program, zig: zig run, lean: lean; ruby, r: Rscript, swift, deno: deno run -A, bun; redis: redis-cli < the file, on what its card runs over; graphviz: dot -Tsvg, mermaid: mmdc, d2, plantuml: their SVG picture beside the file; typst: typst compile, latex: pdflatex, the PDF beside it; hurl: hurl, the last reply’s body; graphqurl: gq --queryFile to the endpoint its settings keep; sqlite, duckdb, postgresql: a .sql read on the database’s card; clickhouse: a .sql’s statements typed on its card, a block each; julia, elixir, haskell: runghc, bend), in the file’s own place (a scratch file in the tool’s Runs in): answers what it printed, its exit, the line it failed on and the files it wrote; waits up to `wait` seconds (60 by default) for it to end. With `experiment` (python only): a file of that experiment’s place, with `args`, run on the bench in its sandbox and logged, waited for to its end',
  input: z.object({
    tool: z.enum(RUNNERS),
    path: z.string().min(1),
    experiment: z.string().min(1).optional(),
    args: z.array(z.string()).optional(),
    wait: z.number().min(0).optional(),
    rows: size,
    cols: size,
  }),
  output: SENT_FILE,
  effect: ['runs', 'changes'],
  asks: true,
  undo: 'What it did is done; lab.send_stop with file:<tool> stops one still going (a database’s: lab.send_stop with the database).',
  story: {
    doing: ({ path }) => `Running ${nameInWords(path)}`,
    done: (_, { summary }) => summary || 'Ran it',
  },
  background: FILE_JOB,
  run: runSendFile,
})
