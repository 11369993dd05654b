import { defineStorage, rows } from '#packages/store'
import { thingsOf } from '../engine/store/things.ts'
import type { DesignProject } from '../engine/types/project.ts'
import type {
  CommentRow,
  OldPage,
  OldPageVersion,
  RefFrame,
  ScreenRow,
  StateRow,
  VersionRow,
} from '../engine/types/rows.ts'

export const storage = defineStorage({
  id: 'design',
  kind: 'extension',
  data: {
    design_projects: rows<DesignProject>('at'),
    design_screens: rows<ScreenRow>('project', 'state'),
    design_history: rows<VersionRow>('project'),
    design_comments: rows<CommentRow>('key', 'state', 'target'),
    design_states: rows<StateRow>('key', 'at'),
    design_refs: rows<RefFrame>('project'),
    design_pages: rows<OldPage>('project', 'state'),
    design_versions: rows<OldPageVersion>('key', 'project', 'kind'),
  },
  work: ['Design'],
  cache: ['design'],
  things: ({ data }) => thingsOf(data.design_projects.all(), data.design_screens.all()),
})
