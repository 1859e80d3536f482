import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { leerSellados } from '../leerSellados.ts'
import { diferencia } from './diferencia.ts'
import { type Objetos, seguir, sinObjetos } from './objetos.ts'
import { partir } from './sentencias.ts'

// The next migration, as long as it has not landed: what people write for tables and data, and between two marks what
// follows from `supabase/schemas`.

const migraciones = 'supabase/migrations'
const esquemas = 'supabase/schemas'
const principio =
  '-- >>> From supabase/schemas by `npm run migracion`: changes down to the end mark are lost.'
const final = '-- <<<'
const seguido = new RegExp(`^${principio}$[\\s\\S]*?^${final}$`, 'm')

/** What people have to mend in their files. */
export class FaltaEnEsquemas extends Error {}

/**
 * Brings the draft up to date: numbered after all migrations that have landed meanwhile, and with what the schemas
 * differ from them now. Another branch's change of the same function would otherwise be taken back by its older text.
 * Gives what the schemas say.
 */
export function renovarMigracion(nombre = ''): Objetos {
  if (/[^a-z0-9_]/.test(nombre)) throw new FaltaEnEsquemas(`"${nombre}": take small letters, digits and "_"`)
  const { debe, archivo, texto, correcto, temas, ultima } = leerBorrador()
  if (correcto === '' && !nombre) {
    if (archivo) rmSync(join(migraciones, archivo))
    return debe
  }
  const [version, antes] = archivo ? partes(archivo) : ['', temas.slice(0, 3).join('_')]
  const nuevo = `${version > ultima ? version : versionTras(ultima)}_${nombre || antes}.sql`
  if (archivo !== nuevo || texto !== correcto) writeFileSync(join(migraciones, nuevo), correcto)
  if (archivo && archivo !== nuevo) rmSync(join(migraciones, archivo))
  try {
    // `git commit -a` then takes it along.
    execFileSync('git', ['add', '--intent-to-add', join(migraciones, nuevo)], { stdio: 'ignore' })
  } catch {
    // Without Git nobody commits.
  }
  if (archivo !== nuevo) console.log(join(migraciones, nuevo))
  return debe
}

/** Fails when the migrations do something else than the schemas say, which it gives. */
export function exigirMigracion(): Objetos {
  const { debe, texto, correcto } = leerBorrador()
  if (texto !== correcto)
    throw new FaltaEnEsquemas('The schemas differ from the migrations: npm run migracion')
  return debe
}

function leerBorrador() {
  const sellados = leerSellados()
  const archivos = readdirSync(migraciones).sort()
  const [archivo = null, otro] = archivos.filter((nombre) => !(nombre in sellados))
  if (otro) throw new FaltaEnEsquemas(`${archivo} and ${otro} are both new: put them into one`)
  const selladas = archivos.filter((nombre) => nombre in sellados)

  const hay = sinObjetos()
  for (const nombre of selladas) seguir(hay, leer(migraciones, nombre))
  const texto = archivo ? leer(migraciones, archivo) : ''
  const [antes = '', despues = ''] = texto.split(seguido)
  seguir(hay, `${antes}\n${despues}`)

  const { debe, temas } = leerEsquemas(hay)
  const generada = diferencia(hay, debe)
  const correcto = [antes.trim(), generada && `${principio}\n\n${generada}\n\n${final}`, despues.trim()]
    .filter(Boolean)
    .map((parte) => `${parte}\n`)
    .join('\n')
  return { debe, archivo, texto, correcto, temas, ultima: partes(selladas.at(-1) ?? '')[0] }
}

/** All that the schemas define, and the files in which something differs from what there is. */
function leerEsquemas(hay: Objetos): { debe: Objetos; temas: string[] } {
  const debe = sinObjetos()
  const temas = new Set<string>()
  for (const archivo of readdirSync(esquemas).sort()) {
    const tema = archivo.slice(0, -'.sql'.length)
    for (const { texto } of partir(leer(esquemas, archivo))) {
      const uno = sinObjetos()
      if (seguir(uno, texto).length > 0) {
        throw new FaltaEnEsquemas(`${archivo}: this belongs into a migration:\n${texto.slice(0, 200)}`)
      }
      for (const [llave, pieza] of uno.piezas) {
        if (debe.piezas.has(llave)) throw new FaltaEnEsquemas(`${archivo}: there are two of ${llave}`)
        debe.piezas.set(llave, pieza)
        if (hay.piezas.get(llave)?.definicion !== pieza.definicion) temas.add(tema)
      }
      for (const [nombre, derechos] of uno.derechos) {
        debe.derechos.set(nombre, [...(debe.derechos.get(nombre) ?? []), ...derechos])
      }
    }
  }
  return { debe, temas: temas.size > 0 ? [...temas] : ['derechos'] }
}

const leer = (carpeta: string, archivo: string): string =>
  readFileSync(join(carpeta, archivo), 'utf8').replaceAll('\r\n', '\n')

function partes(archivo: string): [version: string, nombre: string] {
  const raya = archivo.indexOf('_')
  return [archivo.slice(0, raya), archivo.slice(raya + 1, -'.sql'.length)]
}

/** The time, as the hosted service numbers migrations. A clock that goes behind must not number one before the last. */
function versionTras(ultima: string): string {
  const ahora = new Date().toISOString().replace(/\D/g, '').slice(0, 14)
  return ahora > ultima ? ahora : String(BigInt(ultima) + 1n)
}
