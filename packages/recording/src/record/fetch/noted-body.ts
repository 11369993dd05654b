export interface BodyNotes {
  piece(bytes: Uint8Array): void
  /** Called once: at its end, when it failed, and when its reader gave up, which is no error. */
  end(error?: unknown): void
}

/** The same body. It is read no sooner than its reader reads, so that times are theirs. */
export function notedBody(
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  notes: BodyNotes,
): ReadableStream<Uint8Array<ArrayBuffer>> {
  const reader = body.getReader()
  let isOver = false
  const end = (error?: unknown) => {
    if (isOver) return
    isOver = true
    notes.end(error)
  }

  return new ReadableStream(
    {
      async pull(out) {
        try {
          const { done, value } = await reader.read()
          if (isOver) return
          if (!done) {
            notes.piece(value)
            out.enqueue(value)
            return
          }
          end()
          out.close()
        } catch (error) {
          end(error)
          throw error
        }
      },
      async cancel(reason) {
        end()
        await reader.cancel(reason)
      },
    },
    { highWaterMark: 0 },
  )
}
