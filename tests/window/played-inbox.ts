const HOUR_MS = 3_600_000

/** What the Inbox of a played home reads, and what waits for its person. */
export function playedInbox(now: number) {
  const message = (
    id: string,
    hours: number,
    [service, place, name]: [string, string, string],
    text: string,
    more: object = {},
  ) => ({
    id,
    thread: id,
    at: now - hours * HOUR_MS,
    service,
    place,
    from: { name },
    text,
    ...more,
  })

  return {
    connected: ['slack', 'gmail', 'whatsapp'],
    items: [
      message('page-1', 5, ['slack', '#web', 'Ann Baker'], 'Is the new page up?', {
        thread: 'page',
      }),
      message('page-2', 4, ['slack', '#web', 'Ann Baker'], 'I still see the old one.', {
        thread: 'page',
      }),
      message('lunch', 2, ['whatsapp', 'Family', 'Tom'], 'Lunch on Sunday? Mum brings the cake.'),
      message(
        'invoice',
        26,
        ['gmail', 'Inbox', 'Green Tea Traders'],
        'Dear customer,\n\nyour invoice 2044 over $128.40 is due on Friday.\n\nKind regards',
        { subject: 'Invoice 2044' },
      ),
    ],
    raised: [
      {
        app: 'spaces',
        key: 'rent',
        title: 'Pay the rent',
        open: '#/spaces',
        why: 'It is due tomorrow',
      },
    ],
    asks: [],
  }
}
