import { type ChildProcess, spawn } from 'node:child_process'
import type { BackgroundPlay } from './fake-claude.ts'

interface Task {
  task_id: string
  task_type: 'local_bash' | 'local_agent'
  description: string
}

/** What runs beside the conversation. `onChange` is told the whole list each time it changes. */
export function backgroundTasks(onChange: (tasks: Task[]) => void) {
  const tasks = new Map<Task, ChildProcess>()
  const tell = () => onChange([...tasks.keys()])

  function endAll() {
    for (const { pid } of tasks.values()) {
      try {
        if (pid) process.kill(-pid)
      } catch {
        // It ended just now.
      }
    }
  }
  process.once('SIGTERM', () => {
    endAll()
    process.kill(process.pid, 'SIGTERM')
  })

  return {
    count: () => tasks.size,
    begin(
      { background: description, command, agent }: BackgroundPlay,
      id: string,
      onEnd: () => void,
    ) {
      const shell = spawn('/bin/sh', ['-c', command], { detached: true, stdio: 'ignore' })
      const task: Task = {
        task_id: id,
        task_type: agent ? 'local_agent' : 'local_bash',
        description,
      }
      tasks.set(task, shell)
      tell()
      shell.on('exit', () => {
        tasks.delete(task)
        tell()
        onEnd()
      })
    },
  }
}
