/** A model or dataset, as far as it is read. */
export interface HubItem {
  id: string
  downloads?: number
  likes?: number
  tags?: string[]
  pipeline_tag?: string
  lastModified?: string
}
