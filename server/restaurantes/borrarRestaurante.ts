import { readdir, rm } from 'node:fs/promises'
import { basename, join } from 'node:path'
import type { Ajustes } from '../ajustes.ts'
import type { BaseDatos, Ejecutor } from '../database/base.ts'
import { buscarDemo, leerCuentasDeDemo } from './buscarRestaurantes.ts'
import { leerPertenencias, type Pertenencia } from './leerPertenencias.ts'

/**
 * Deletes a restaurant with all that is its own: orders, books, photos, videos, and the accounts of its people who have
 * nothing to do with another one. Somebody who works there at this moment is signed out.
 */
export async function borrarRestaurante(
  base: BaseDatos,
  carpetaDatos: string,
  empresa: string,
): Promise<void> {
  const archivos = await base.transaccion(async (tx) => {
    // Whoever adds something to it now waits, and is refused afterwards.
    await tx.consultar('select from public.companies where id = $1 for update', [empresa])
    await tx.consultar('select from public.branches where company_id = $1 for update', [empresa])
    const { suyas } = await leerPertenencias(tx)
    const cuentas = await leerCuentas(tx, empresa)
    const sobrantes = await leerArchivos(tx, empresa)
    // Finished records cannot be deleted otherwise, and counts of what is gone need not be kept.
    await tx.ejecutar('set local session_replication_role = replica')
    await tx.consultar('update public.platform_audit set company_id = null where company_id = $1', [empresa])
    for (const { tabla, condicion } of [...suyas].reverse()) {
      await tx.consultar(`delete from ${tabla} where ${condicion}`, [empresa])
    }
    await tx.consultar(`delete from storage.objects where name like $1 || '/%'`, [empresa])
    await tx.ejecutar('set local session_replication_role = origin')
    await borrarCuentas(tx, cuentas, suyas)
    return sobrantes
  })
  for (const archivo of archivos) await rm(join(carpetaDatos, archivo), { recursive: true, force: true })
  // Smaller pictures that were made of its photos begin with their names.
  const versiones = new Set(archivos.map((archivo) => basename(archivo)))
  const imagenes = join(carpetaDatos, 'archivos/imagenes')
  for (const nombre of await readdir(imagenes).catch(() => [])) {
    if (versiones.has(nombre.slice(0, 36))) await rm(join(imagenes, nombre), { force: true })
  }
}

/** The accounts of its staff, of its kitchen's screens and of the customers who signed up at its site. */
async function leerCuentas(tx: Ejecutor, empresa: string): Promise<readonly string[]> {
  const cuentas = await tx.consultar<{ id: string }>(
    `select user_id as id from public.profiles where company_id = $1
     union select user_id from public.customers where company_id = $1 and user_id is not null`,
    [empresa],
  )
  return cuentas.map(({ id }) => id)
}

/** Deletes what the demo came with, its operator included. */
export async function borrarDemo(base: BaseDatos, { carpetaDatos, carpetaSupabase }: Ajustes): Promise<void> {
  for (const { id } of await buscarDemo(base, carpetaSupabase))
    await borrarRestaurante(base, carpetaDatos, id)
  const cuentas = await leerCuentasDeDemo(carpetaSupabase)
  await base.transaccion(async (tx) => {
    await tx.consultar('delete from public.platform_admins where user_id = any ($1)', [cuentas])
    await borrarCuentas(tx, cuentas, (await leerPertenencias(tx)).suyas)
  })
}

/** Deletes those that no other restaurant's row names, nor those who run the platform. */
async function borrarCuentas(
  tx: Ejecutor,
  cuentas: readonly string[],
  suyas: readonly Pertenencia[],
): Promise<void> {
  const referencias = await tx.consultar<{ tabla: string; columna: string }>(
    `select format('%I.%I', n.nspname, c.relname) as tabla, quote_ident(a.attname) as columna
     from pg_constraint r join pg_class c on c.oid = r.conrelid join pg_namespace n on n.oid = c.relnamespace
     join pg_attribute a on a.attrelid = r.conrelid and a.attnum = r.conkey[1]
     where r.contype = 'f' and r.confrelid = 'auth.users'::regclass`,
  )
  const conEmpresa = new Set(
    suyas.filter(({ condicion }) => condicion === 'company_id = $1').map(({ tabla }) => tabla),
  )
  const otras = new Set([...suyas.map(({ tabla }) => tabla), 'public.platform_admins'])
  const enOtroLado = referencias
    .filter(({ tabla }) => otras.has(tabla))
    .map(
      ({ tabla, columna }) =>
        // The profile of somebody who works nowhere names no restaurant.
        `exists (select from ${tabla} t where t.${columna} = u.id${conEmpresa.has(tabla) ? ' and t.company_id is not null' : ''})`,
    )
  await tx.consultar(`delete from auth.users u where id = any ($1) and not (${enOtroLado.join(' or ')})`, [
    cuentas,
  ])
}

async function leerArchivos(tx: Ejecutor, empresa: string): Promise<readonly string[]> {
  const archivos = await tx.consultar<{ ruta: string }>(
    `select 'archivos/objetos/' || version as ruta from storage.objects where name like $1 || '/%'
     union all select 'medios/' || id from public.medios_videos where company_id::text = $1`,
    [empresa],
  )
  return archivos.map(({ ruta }) => ruta)
}
