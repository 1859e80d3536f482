import type { Database } from '@/core/backend/esquema.ts'

/** A written procedure; one that is not published is seen by the administrator alone. */
export type Articulo = Omit<Database['public']['Tables']['kb_articles']['Row'], 'company_id'>
