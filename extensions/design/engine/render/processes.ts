import { join } from 'node:path'
import { messageOf, TessaryError } from '#packages/contracts'
import { type CodeChild, codeChild } from '#packages/sandbox'
import { Clock } from '#packages/store'
import type { FromContext, Script, ToContext } from './child.ts'

/** Until a script that doesn’t stop itself in time, as the runtime’s own code can’t, is killed. */
const OVERRUN_MS = 1000

const MOST_PROCESSES = 4

interface ScreenProcess {
  child: CodeChild
  /** How many wait for it. */
  asked: number
  used: number
}

/** The processes that draw screens, one for each design’s folder; those used last go on. */
export function screenProcesses() {
  const processes = new Map<string, ScreenProcess>()
  let closed = false

  function processOf(dir: string): ScreenProcess {
    if (closed) throw new Error('the engine has closed')
    const its = processes.get(dir) ?? {
      child: codeChild({ script: join(import.meta.dirname, 'child.ts') }),
      asked: 0,
      used: 0,
    }
    // Back to the end.
    processes.delete(dir)
    processes.set(dir, its)
    for (const [other, { asked }] of processes) {
      if (processes.size <= MOST_PROCESSES) break
      if (other !== dir && asked === 0) end(other)
    }
    return its
  }

  function end(dir: string) {
    processes.get(dir)?.child.stop()
    processes.delete(dir)
  }

  return {
    /** Has a folder’s process do as it is told. Throws when none can be started. */
    async ask(dir: string, request: ToContext): Promise<FromContext> {
      const its = processOf(dir)
      its.asked += 1
      const how = request.start && !request.run ? 'start ' : ''
      try {
        const scripts = [...(request.start ?? []), ...(request.run ? [request.run] : [])]
        const mostMs = scripts.reduce((sum, script) => sum + script.mostMs, OVERRUN_MS)
        const answer = await its.child.ask(JSON.stringify(request), mostMs)
        if (!('lost' in answer)) return answer.text as FromContext
        if (answer.lost === 'late') return `${how}late:${timedOut(scripts.at(-1))}`
        return `${how}lost:${answer.lost === 'died' ? 'it ran out of memory.' : 'it was stopped.'}`
      } catch (error) {
        if (error instanceof TessaryError) throw error
        // What the code left of the language made our own script there fail.
        return `${how}threw:${messageOf(error)}`
      } finally {
        its.asked -= 1
        its.used = Clock.now()
      }
    },
    end,
    /** Ends those that nobody has asked since then. */
    endUnused(since: number) {
      for (const [dir, { asked, used }] of processes) if (asked === 0 && used < since) end(dir)
    },
    close() {
      closed = true
      for (const dir of processes.keys()) end(dir)
    },
  }
}

/** As a context itself says it. */
const timedOut = (script?: Script) => `Script execution timed out after ${script?.mostMs}ms`
