import type { DeclaredEvent } from '#packages/engine'
import type { LabEvent } from '../../types/events.ts'

const DOCUMENT_FILTERS = {
  in: 'a place in Documents, as incoming (a place within it too)',
  name: 'a file’s name, * for any letters, as *.csv',
}

const DOCUMENT_FIELDS = {
  path: 'text',
  full: 'text',
  name: 'text',
  ext: 'text',
  place: 'text',
  size: 'number',
  at: 'time',
  link: 'link',
}

const FILE_FILTERS = {
  tool: 'a tool: python, node, terminal, go, rust, zig, lean, sqlite or duckdb',
  in: 'a place in Documents, as reports',
  name: 'a file’s name, * for any letters, as *.py',
}

/** What automations of the Lab can listen to. Words that begin “true or false” take a bare true or false. */
export const LAB_EVENTS: Record<LabEvent, DeclaredEvent> = {
  'lab.document.added': {
    origin: 'lab',
    kind: 'document.added',
    words: 'a file added in Documents',
    filters: DOCUMENT_FILTERS,
    fields: DOCUMENT_FIELDS,
  },
  'lab.document.changed': {
    origin: 'lab',
    kind: 'document.changed',
    words: 'a file in Documents changed',
    filters: DOCUMENT_FILTERS,
    fields: DOCUMENT_FIELDS,
  },
  'lab.file.ran': {
    origin: 'lab',
    kind: 'file.ran',
    words: 'a tool’s file ran to its end',
    filters: FILE_FILTERS,
    fields: {
      path: 'text',
      name: 'text',
      tool: 'key',
      exit: 'number',
      took: 'number',
      made: 'list',
      printed: 'text',
      link: 'link',
      at: 'time',
    },
    shapes: { made: '[{ path, name, kind }]' },
  },
  'lab.file.failed': {
    origin: 'lab',
    kind: 'file.failed',
    words: 'a tool’s file failed',
    filters: FILE_FILTERS,
    fields: {
      path: 'text',
      name: 'text',
      tool: 'key',
      exit: 'number',
      line: 'number',
      error: 'text',
      printed: 'text',
      took: 'number',
      link: 'link',
      at: 'time',
    },
  },
  'lab.answer.kept': {
    origin: 'lab',
    kind: 'answer.kept',
    words: 'a database’s answer kept as a file',
    filters: {
      tool: 'a database: duckdb, sqlite or postgresql',
      name: 'the kept file’s name, * for any letters',
    },
    fields: {
      path: 'text',
      name: 'text',
      tool: 'key',
      rows: 'number',
      columns: 'list',
      line: 'text',
      link: 'link',
      at: 'time',
    },
  },
  'lab.experiment.done': {
    origin: 'lab',
    kind: 'experiment.done',
    words: 'an experiment’s turn ended',
    filters: { failed: 'true or false: whether the turn failed' },
    fields: {
      experiment: 'key',
      title: 'text',
      question: 'text',
      cards: 'number',
      spent: 'number',
      failed: 'text',
      link: 'link',
      at: 'time',
    },
  },
  'lab.kept': {
    origin: 'lab',
    kind: 'kept',
    words: 'something kept from an experiment',
    filters: { kind: 'model, function or dataset' },
    fields: { name: 'text', kind: 'key', experiment: 'key', link: 'link', at: 'time' },
  },
}

export function isLabEvent(name: string): name is LabEvent {
  return Object.hasOwn(LAB_EVENTS, name)
}
