import type { Ejecutor } from './database/base.ts'
import { dominioDe } from './dominioDe.ts'

/** The domain that a project comes with. It is somebody else's unless this server was given it. */
const DE_FABRICA = 'tavrix.mx'

/**
 * Tells the project under which domain its restaurants have their addresses: links with the keys to accounts lead there.
 * Without a public address nobody but this machine is reached.
 */
export async function nombrarDominio(tx: Ejecutor, sitio: URL | undefined): Promise<void> {
  const [tabla] = await tx.consultar<{ existe: boolean }>(
    `select to_regclass('privado.dominios_plataforma') is not null as existe`,
  )
  if (!tabla?.existe) return
  if (!sitio) {
    await tx.consultar('delete from privado.dominios_plataforma where dominio = $1', [DE_FABRICA])
    return
  }
  await tx.consultar(
    `with propios as (select unnest(array['localhost', $1]) as dominio),
       ajenos as (delete from privado.dominios_plataforma d where d.dominio not in (select dominio from propios))
     insert into privado.dominios_plataforma select distinct dominio from propios on conflict do nothing`,
    [dominioDe(sitio.hostname)],
  )
}
