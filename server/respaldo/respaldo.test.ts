import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Ajustes, leerAjustes } from '../ajustes.ts'
import { BaseDatos } from '../database/base.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../pruebas/servidor.ts'
import { abrirServidor } from '../servidor.ts'
import { respaldar } from './respaldar.ts'
import { restaurar } from './restaurar.ts'

let servidor: ServidorDePrueba
let carpeta: string
beforeAll(async () => {
  carpeta = await mkdtemp(join(tmpdir(), 'tavrix-respaldo-'))
  servidor = await abrirServidorDePrueba('supabase', { demo: true })
})
afterAll(async () => {
  await servidor.cerrar()
  await rm(carpeta, { recursive: true, force: true })
})

const ajustesDe = (nombre: string, mas: Partial<Ajustes> = {}): Ajustes => ({
  ...leerAjustes({ PUERTO: '0', DATOS: join(carpeta, nombre), SUPABASE_DIR: 'supabase', DEMO: 'no' }),
  ...mas,
})

/** What a copy holds of each table, without the order in which the rows happened to lie. */
async function leerCopia(copia: string): Promise<ReadonlyMap<string, string>> {
  const archivos = await readdir(join(copia, 'base'))
  return new Map(
    await Promise.all(
      archivos.map(async (archivo) => {
        const texto = gunzipSync(await readFile(join(copia, 'base', archivo))).toString()
        // Line ends around a JSON document say nothing, and are not kept.
        return [
          archivo,
          texto
            .replace(/\s*\n\s*/g, '')
            .split('\x1e')
            .sort()
            .join('\n'),
        ] as const
      }),
    ),
  )
}

test('a copy taken while orders come opens on either kind of database, with every row and file', async () => {
  const { base, destino, carpetaDatos } = servidor
  let vendiendo = true
  const ventas = (async () => {
    while (vendiendo) {
      await base.transaccion(async (tx) => {
        await tx.consultar(`insert into platform_audit (action) values ('antes')`)
        await tx.consultar(`insert into platform_audit (action) values ('después')`)
      })
    }
  })()
  const primera = await respaldar(
    ajustesDe('', { carpetaDatos, baseAjena: destino }),
    join(carpeta, 'a'),
    'v1',
  )
  vendiendo = false
  await ventas
  const original = await leerCopia(primera)
  // Both rows of a sale or none.
  const avisos = original.get('public.platform_audit.json.gz')?.match(/"action":"(antes|después)"/g) ?? []
  expect(avisos.length % 2).toBe(0)
  expect(original.get('public.orders.json.gz')?.length).toBeGreaterThan(100_000)

  const propia = ajustesDe('propia')
  await restaurar(propia, primera)
  // Beside the data, or within them.
  const segunda = await respaldar(propia, join(propia.carpetaDatos, 'respaldos'), 'v1')
  expect(await readdir(segunda)).not.toContain('respaldos')
  expect(await leerCopia(segunda)).toEqual(original)

  await base.consultar('create database vacia template template0')
  const ajena = ajustesDe('ajena', { baseAjena: { ...destino, database: 'vacia' } })
  const vacia = await BaseDatos.abrir({ ...destino, database: 'vacia' })
  await vacia.ejecutar('create table de_otro_programa (id int)')
  await expect(restaurar(ajena, segunda)).rejects.toThrow(/is not empty/)
  await vacia.ejecutar('drop table de_otro_programa')
  await vacia.cerrar()
  await restaurar(ajena, segunda)
  const abierto = await abrirServidor(ajena)
  const url = `http://127.0.0.1:${abierto.puerto}`
  const entrada = await fetch(`${url}/auth/v1/token?grant_type=password`, {
    method: 'POST',
    headers: { apikey: abierto.claves.publica, 'content-type': 'application/json' },
    body: JSON.stringify({ email: 'admin@demo.test', password: abierto.claves.demo }),
  })
  const { access_token } = (await entrada.json()) as { access_token: string }
  const pedidos = await fetch(`${url}/rest/v1/orders?select=id&limit=5`, {
    headers: { apikey: abierto.claves.publica, authorization: `Bearer ${access_token}` },
  })
  expect(await pedidos.json()).toHaveLength(5)
  const [foto] = await abierto.base.consultar<{ name: string }>(
    `select name from storage.objects where bucket_id = 'product-images' limit 1`,
  )
  expect((await fetch(`${url}/storage/v1/object/public/product-images/${foto?.name}`)).status).toBe(200)
  await abierto.cerrar()
  await base.consultar('drop database vacia with (force)')
}, 180_000)

test('an installation is never written over, and what is no whole copy is not opened', async () => {
  const ajustes = ajustesDe('ocupada')
  await mkdir(ajustes.carpetaDatos)
  await writeFile(join(ajustes.carpetaDatos, 'claves.json'), '{}')
  await expect(restaurar(ajustes, carpeta)).rejects.toThrow(/is no copy/)
  const copia = join(carpeta, 'a', (await readdir(join(carpeta, 'a')))[0] ?? '')
  await expect(restaurar(ajustes, copia)).rejects.toThrow(/is not empty/)
  expect(await readdir(ajustes.carpetaDatos)).toEqual(['claves.json'])

  const nueva = ajustesDe('nueva')
  const manifiesto = join(copia, 'respaldo.json')
  const respaldo = JSON.parse(await readFile(manifiesto, 'utf8'))
  respaldo.filas['public.orders']++
  await writeFile(manifiesto, JSON.stringify(respaldo))
  await expect(restaurar(nueva, copia)).rejects.toThrow(/public.orders has \d+ rows of/)
  respaldo.guiones['supabase_migrations.schema_migrations 99990101000000'] = 'de mañana'
  await writeFile(manifiesto, JSON.stringify(respaldo))
  await expect(restaurar(nueva, copia)).rejects.toThrow(/git checkout v1/)
  expect(await readdir(carpeta)).not.toContain('nueva')
}, 60_000)

test('old copies and killed ones go, but never the last fourteen, whatever the clock says', async () => {
  const vieja = join(carpeta, 'viejas')
  const dias = Array.from({ length: 20 }, (_, dia) => `2026-01-${String(dia + 10)}_030000`)
  for (const dia of [...dias, '2027-01-01_030000.parte']) await mkdir(join(vieja, dia), { recursive: true })
  const ajustes = ajustesDe('', { carpetaDatos: servidor.carpetaDatos, baseAjena: servidor.destino })
  await respaldar(ajustes, vieja, 'v1', new Date('2027-01-02T03:00:00Z'))
  expect(await readdir(vieja)).toEqual([...dias.slice(7), '2027-01-02_030000'])
})
