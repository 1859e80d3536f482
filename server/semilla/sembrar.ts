import { createReadStream } from 'node:fs'
import { readdir, readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { cifrarContrasena, coincideContrasena } from '../auth/contrasenas.ts'
import { cambiarCuenta, crearCuenta, cuentaPorId } from '../auth/cuentas.ts'
import type { Ejecutor } from '../database/base.ts'
import { ErrorDeMigracion } from '../database/migraciones.ts'
import type { Plataforma } from '../plataforma.ts'
import type { Almacen } from '../storage/almacen.ts'
import { depositar } from '../storage/depositar.ts'
import { abrirAlmacen } from '../storage/storage.ts'

/** An entry of `cuentas.json`. All accounts share the installation's demo password. */
interface CuentaDeSemilla {
  readonly id: string
  readonly email: string
  readonly metadatos?: Readonly<Record<string, unknown>>
}

const tipos: Readonly<Record<string, string>> = {
  '.jpg': 'image/jpeg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.webp': 'image/webp',
}

/**
 * Loads the project's folder `seed` into a database that has no accounts yet: the accounts of `cuentas.json`, then
 * the SQL files in the order of their names, then `archivos/<bucket>/<path>`. All of it is there afterwards or
 * nothing, so that a start which was broken off can be repeated. Tells whether anything was loaded.
 */
export async function sembrar({ ajustes, base, claves }: Pick<Plataforma, 'ajustes' | 'base' | 'claves'>) {
  const carpeta = join(ajustes.carpetaSupabase, 'seed')
  const archivos = await listar(carpeta)
  if (archivos.length === 0) return false

  return base.transaccion(async (tx) => {
    const cuentas: readonly CuentaDeSemilla[] = archivos.includes('cuentas.json')
      ? JSON.parse(await readFile(join(carpeta, 'cuentas.json'), 'utf8'))
      : []
    if (!(await estaPorEstrenar(tx))) {
      if (ajustes.claveDemo) await ponerClave(tx, cuentas, ajustes.claveDemo)
      return false
    }
    const cifrada = await cifrarContrasena(claves.demo)
    await Promise.all(cuentas.map((cuenta) => crearCuenta(tx, { ...cuenta, cifrada, confirmada: true })))
    for (const archivo of archivos.filter((nombre) => nombre.endsWith('.sql')).sort()) {
      const guion = await readFile(join(carpeta, archivo), 'utf8')
      await tx.ejecutar(guion).catch((causa) => {
        throw new ErrorDeMigracion(`seed/${archivo}`, guion, causa)
      })
    }
    await depositarCarpeta(tx, abrirAlmacen(ajustes), join(carpeta, 'archivos'))
    await tx.consultar(`insert into supabase_migrations.plataforma values ('semilla', 'seed')`)
    return true
  })
}

async function estaPorEstrenar(tx: Ejecutor): Promise<boolean> {
  const usos = await tx.consultar(
    `select from supabase_migrations.plataforma where version = 'semilla' union all (select from auth.users limit 1)`,
  )
  return usos.length === 0
}

/**
 * Gives the demo accounts the password of the settings: whoever sets it later than at the first start expects it to
 * work too.
 */
async function ponerClave(tx: Ejecutor, cuentas: readonly CuentaDeSemilla[], clave: string): Promise<void> {
  const muestra = cuentas[0] && (await cuentaPorId(tx, cuentas[0].id))
  // Setting it again would sign everybody out.
  if (await coincideContrasena(clave, muestra?.encrypted_password)) return
  const cifrada = await cifrarContrasena(clave)
  await Promise.all(cuentas.map(({ id }) => cambiarCuenta(tx, id, { cifrada })))
}

async function depositarCarpeta(tx: Ejecutor, almacen: Almacen, carpeta: string): Promise<void> {
  for (const cubo of await listar(carpeta)) {
    const entradas = await readdir(join(carpeta, cubo), { recursive: true, withFileTypes: true })
    await Promise.all(
      entradas
        .filter((entrada) => entrada.isFile())
        .map((entrada) => {
          const ruta = join(entrada.parentPath, entrada.name)
          return depositar(tx, almacen, {
            cubo,
            nombre: ruta.slice(join(carpeta, cubo).length + 1).replaceAll('\\', '/'),
            tipo: tipos[extname(ruta)] ?? 'application/octet-stream',
            cuerpo: createReadStream(ruta),
          })
        }),
    )
  }
}

async function listar(carpeta: string): Promise<string[]> {
  return readdir(carpeta).catch((causa: NodeJS.ErrnoException) => {
    if (causa.code === 'ENOENT') return []
    throw causa
  })
}
