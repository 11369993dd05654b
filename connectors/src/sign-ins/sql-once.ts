const CONNECT_SECONDS = 10
const STATEMENT_MS = 10_000

/** One query on a connection of its own. Throws what the database throws. */
export async function sqlOnce(link: string, query: string): Promise<Record<string, unknown>[]> {
  const { default: postgres } = await import('postgres')
  const sql = postgres(link, {
    max: 1,
    connect_timeout: CONNECT_SECONDS,
    connection: { statement_timeout: STATEMENT_MS },
    // Both would be questions or output of its own.
    fetch_types: false,
    onnotice: () => {},
  })
  try {
    return [...(await sql.unsafe(query))]
  } finally {
    await sql.end({ timeout: 1 }).catch(() => {})
  }
}
