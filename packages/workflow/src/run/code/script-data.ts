import { constants } from 'node:fs'
import { lstat, readFile } from 'node:fs/promises'
import { parseJson } from '#packages/contracts'
import { isLight } from '#packages/extension-sdk/src/light-json.ts'
import { MOST_OUTPUT } from '#packages/sandbox'

/** Reading more would hold up the engine. */
const MOST_BYTES = 16_000_000

/** What a script gave back: its output file’s JSON, else that of the last line it printed. */
export async function scriptData(output: string, lastLine: string): Promise<unknown> {
  const text = await textOfOutput(output)
  if (text === undefined) return /^[{[]/.test(lastLine) ? dataIn(lastLine) : null
  const data = jsonIn(text)
  if (data !== undefined) return data
  throw new Error(
    'the script wrote $OUTPUT, and it is not JSON: write json.dumps(value) there, or print it as the last line',
  )
}

/** Many scripts end with a line in brackets that is no JSON, and mean nothing by it. */
function dataIn(lastLine: string): unknown {
  if (lastLine.length < MOST_OUTPUT) return jsonIn(lastLine) ?? null
  throw new Error('the last line that the script printed is too long to read: write it to $OUTPUT')
}

/** Undefined when there is no output file. */
async function textOfOutput(path: string): Promise<string | undefined> {
  const stats = await lstat(path).catch(() => undefined)
  if (!stats) return undefined
  if (stats.size > MOST_BYTES) {
    throw new Error(
      'the script wrote more than 16 MB to $OUTPUT: write it to a file in $FILES, and give back its name',
    )
  }
  // Through a link, the script would be handed any file of the person’s that holds JSON.
  const flag = constants.O_RDONLY | constants.O_NOFOLLOW | constants.O_NONBLOCK
  return readFile(path, { encoding: 'utf8', flag }).catch(() => '')
}

function jsonIn(text: string): unknown {
  if (!isLight(text)) {
    throw new Error(
      'the script gave back too many lists and records to read: write them to a file in $FILES, and give back its name',
    )
  }
  return parseJson(text)
}
