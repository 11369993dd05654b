import type { FileSettings } from '../engine/types/catalogue.ts'

const SCRIPTS = ['.ts', '.tsx', '.js', '.jsx', '.mjs']

/** Lines of `starts`. */
const lines = (...words: string[]) => `${words.join('\n')}\n`

/**
 * What each tool does with files, by the tool’s id; "terminal" among them. Without a `lang` the editor goes
 * by the file’s ending. A shell line gets its paths behind it, never in its text, which a name would change.
 */
export const FILE_SETTINGS: Record<string, FileSettings> = {
  terminal: {
    opens: ['.sh'],
    lang: 'shell',
    execute: ['sh', '<file>'],
    by: 'console',
  },
  python: {
    opens: ['.py'],
    lang: 'python',
    execute: ['uv', 'run', '<file>'],
    failed: 'traceback',
  },
  node: {
    opens: ['.js', '.mjs', '.cjs', '.ts', '.mts', '.cts'],
    execute: ['node', '<file>'],
    failed: 'stack',
  },
  ruby: {
    opens: ['.rb'],
    lang: 'ruby',
    execute: ['ruby', '<file>'],
    failed: 'ruby',
  },
  r: {
    opens: ['.r'],
    lang: 'r',
    // It names no line.
    execute: ['Rscript', '<file>'],
  },
  swift: {
    opens: ['.swift'],
    lang: 'swift',
    execute: ['swift', '<file>'],
    failed: 'colons',
  },
  deno: {
    opens: SCRIPTS,
    execute: ['deno', 'run', '-A', '<file>'],
    failed: 'deno',
  },
  bun: {
    opens: SCRIPTS,
    execute: ['bun', 'run', '<file>'],
    failed: 'bun',
  },
  julia: {
    opens: ['.jl'],
    lang: 'julia',
    execute: ['julia', '<file>'],
    failed: 'julia',
  },
  elixir: {
    opens: ['.exs', '.ex'],
    lang: 'elixir',
    execute: ['elixir', '<file>'],
    failed: 'elixir',
  },
  haskell: {
    opens: ['.hs'],
    lang: 'haskell',
    starts: lines('main :: IO ()', 'main = putStrLn "Hello"'),
    execute: ['runghc', '<file>'],
    failed: 'ghc',
  },
  go: {
    opens: ['.go'],
    lang: 'go',
    starts: lines(
      'package main',
      '',
      'import "fmt"',
      '',
      'func main() {',
      '\tfmt.Println("Hello")',
      '}',
    ),
    execute: ['go', 'run', '<file>'],
    failed: 'go',
  },
  rust: {
    opens: ['.rs'],
    lang: 'rust',
    starts: lines('fn main() {', '    println!("Hello");', '}'),
    // Its crate would be named after the file, and not each name will do.
    execute: [
      'sh',
      '-c',
      'rustc --edition=2021 --crate-name=main -o "$2" "$1" && exec "$2"',
      'sh',
      '<file>',
      '<out>',
    ],
    shows: 'rustc <file> && ./<out>',
    failed: 'rustc',
  },
  zig: {
    opens: ['.zig'],
    lang: 'zig',
    starts: lines(
      'const std = @import("std");',
      '',
      'pub fn main() void {',
      '    std.debug.print("Hello\\n", .{});',
      '}',
    ),
    execute: ['zig', 'run', '<file>'],
    failed: 'colons',
  },
  lean: {
    opens: ['.lean'],
    lang: 'lean',
    starts: lines('#eval "Hello"'),
    execute: ['lean', '<file>'],
    failed: 'colons',
  },
  bend: {
    opens: ['.bend'],
    execute: ['bend', '<file>'],
    failed: 'colons',
  },
  duckdb: {
    opens: ['.sql'],
    lang: 'sql',
    execute: ['.read', '<file>'],
    by: 'console',
  },
  sqlite: {
    opens: ['.sql'],
    lang: 'sql',
    execute: ['.read', '<file>'],
    by: 'console',
  },
  postgresql: {
    opens: ['.sql'],
    lang: 'sql',
    execute: ['\\i', '<file>'],
    by: 'console',
  },
  clickhouse: {
    opens: ['.sql'],
    lang: 'sql',
    execute: ['<lines>'],
    by: 'console',
  },
  redis: {
    opens: ['.redis'],
    lang: 'text',
    starts: lines('PING'),
    execute: [
      'sh',
      '-c',
      'file=$1; shift; exec redis-cli "$@" < "$file"',
      'sh',
      '<file>',
      '<over>',
    ],
    shows: 'redis-cli < <file>',
  },
  excalidraw: {
    opens: ['.excalidraw'],
    lang: 'json',
    // https://docs.excalidraw.com/docs/codebase/json-schema
    starts: lines(
      '{"type": "excalidraw", "version": 2, "source": "", "elements": [], "appState": {}, "files": {}}',
    ),
    pair: 'the canvas itself draws them',
  },
  jupyter: {
    opens: ['.ipynb'],
    lang: 'json',
    starts: lines('{"cells": [], "metadata": {}, "nbformat": 4, "nbformat_minor": 5}'),
    pair: 'JupyterLab itself runs their cells',
  },
  hurl: {
    opens: ['.hurl'],
    lang: 'hurl',
    starts: lines('GET https://example.org'),
    execute: ['hurl', '<file>'],
    failed: 'hurl',
  },
  graphqurl: {
    opens: ['.graphql', '.gql'],
    lang: 'graphql',
    starts: lines('{', '  __typename', '}'),
    execute: ['gq', '<endpoint>', '--queryFile', '<file>'],
  },
  graphviz: {
    opens: ['.dot', '.gv'],
    starts: lines('digraph {', '  a -> b', '}'),
    execute: ['dot', '-Tsvg', '<file>', '-o', '<stem>.svg'],
    failed: 'dot',
  },
  mermaid: {
    opens: ['.mmd', '.mermaid'],
    lang: 'mermaid',
    starts: lines('flowchart LR', '  a --> b'),
    execute: ['mmdc', '-i', '<file>', '-o', '<stem>.svg'],
    failed: 'mermaid',
  },
  d2: {
    opens: ['.d2'],
    lang: 'd2',
    starts: lines('a -> b'),
    execute: ['d2', '<file>', '<stem>.svg'],
    failed: 'd2',
  },
  plantuml: {
    opens: ['.puml', '.plantuml'],
    starts: lines('@startuml', 'a -> b', '@enduml'),
    execute: ['plantuml', '-tsvg', '-o', '<place>', '<file>'],
    failed: 'plantuml',
  },
  typst: {
    opens: ['.typ'],
    lang: 'typst',
    starts: lines('= Title'),
    execute: ['typst', 'compile', '<file>', '<stem>.pdf'],
    failed: 'typst',
  },
  latex: {
    opens: ['.tex'],
    lang: 'latex',
    starts: lines('\\documentclass{article}', '\\begin{document}', 'Hello', '\\end{document}'),
    // Otherwise it waits for an answer at each mistake.
    execute: [
      'pdflatex',
      '-interaction=nonstopmode',
      '-halt-on-error',
      '-output-directory',
      '<place>',
      '<file>',
    ],
    shows: 'pdflatex <file>',
    failed: 'latex',
    leaves: ['.aux', '.log', '.out', '.toc'],
  },
}
