import { apartarSitio } from '@/builder/guardado/apartarSitio.ts'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { disenoPorApartar } from '@/builder/ia/revision/publicarFotos.ts'

/** Keeps the design of a generated site among the editor's versions, with its photos, before it gives way. */
export async function apartarRevision(
  api: Pick<ApiSitioIA, 'publicarImagenes'>,
  borrador: BorradorIA,
  revision: RevisionIA,
): Promise<void> {
  await apartarSitio(await disenoPorApartar(api, borrador, revision))
}
