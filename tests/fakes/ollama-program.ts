import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/**
 * Ollama’s command line, for an engine in a process of its own: put `folder` before its PATH. It has
 * the models whose names are files of `models`. A pull tells 40 %, waits until it may end, and fails
 * for a name that Ollama’s library lacks.
 */
export function ollamaProgram(place: string) {
  const [folder, models, held] = ['bin', 'models', 'held'].map((name) => join(place, name)) as [
    string,
    string,
    string,
  ]
  for (const one of [folder, models]) mkdirSync(one, { recursive: true })
  writeFileSync(join(folder, 'ollama'), script(models, held), { mode: 0o755 })
  return {
    folder,
    /** Pulls wait from now on. */
    hold: () => writeFileSync(held, ''),
    letGo: () => rmSync(held, { force: true }),
  }
}

function script(models: string, held: string) {
  return `#!/bin/sh
case "$1" in
  --version) echo "ollama version is 0.12.0" ;;
  list)
    echo "NAME    ID    SIZE    MODIFIED"
    for model in "${models}"/*; do
      [ -e "$model" ] && echo "$(basename "$model")    0123456789ab    400 MB    now"
    done ;;
  pull)
    echo "pulling 0123456789ab:  40% 160 MB/400 MB" >&2
    while [ -e "${held}" ]; do sleep 0.1; done
    case "$2" in *none*) echo "Error: pull model manifest: file does not exist" >&2; exit 1 ;; esac
    : > "${models}/$2" ;;
  rm) rm "${models}/$2" ;;
esac
exit 0
`
}
