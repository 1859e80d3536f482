import { randomUUID } from 'node:crypto'
import type { BaseDatos, Ejecutor } from '../database/base.ts'
import type { Almacen } from './almacen.ts'
import { demasiadoGrande, ErrorDeArchivo } from './errores.ts'
import { esImagen } from './esImagen.ts'
import { abrirFormulario } from './formulario.ts'
import { comprobarNombre } from './nombres.ts'
import {
  comprobarTipo,
  describir,
  type Escrito,
  escribirObjeto,
  type Lugar,
  leerCubo,
  limiteDe,
} from './registro.ts'

/** With whose rights a file is written, and to whom it belongs. */
export interface Autor {
  readonly dueno: string | null
  actuar<T>(trabajo: (tx: Ejecutor) => Promise<T>): Promise<T>
}

interface Entrada {
  readonly tipo: string
  readonly cacheControl: string
  readonly cuerpo: AsyncIterable<Uint8Array>
}

class Ensayo extends Error {}

/**
 * Takes a file in. The rights are tried before a byte is stored, and the row is written last: until then, and
 * after any failure, the file that was there stays as it was.
 */
export async function subir(
  base: BaseDatos,
  almacen: Almacen,
  peticion: Request,
  destino: Lugar,
  autor: Autor,
  reemplazar: boolean,
): Promise<Escrito> {
  comprobarNombre(destino.nombre)
  const cubo = await leerCubo(base, destino.cubo)
  const limite = limiteDe(cubo)
  const entrada = await abrirEntrada(peticion, limite)
  comprobarTipo(cubo, entrada.tipo)

  const objeto = { ...destino, id: randomUUID(), dueno: autor.dueno }
  const conocido = { mimetype: entrada.tipo, cacheControl: entrada.cacheControl }
  await ensayar(autor, (tx) =>
    escribirObjeto(tx, { ...objeto, version: '', metadatos: conocido }, reemplazar),
  )

  const recibido = await almacen.recibir(entrada.cuerpo, limite)
  const { version } = recibido
  const metadatos = describir(conocido, recibido)
  try {
    // Served from the platform's own address, a program would pass for its own; a signed link serves it to everybody, too.
    if (/^image\//i.test(entrada.tipo) && !(await esImagen(almacen.ruta(version)))) {
      throw new ErrorDeArchivo(415, 'invalid_mime_type', 'The file is no picture')
    }
    const escrito = await autor.actuar((tx) =>
      escribirObjeto(tx, { ...objeto, version, metadatos }, reemplazar),
    )
    if (escrito.anterior) almacen.retirar([escrito.anterior])
    return escrito
  } catch (causa) {
    await almacen.descartar(version)
    throw causa
  }
}

/** Tries the work out: fails as it would fail, and leaves nothing of it behind. */
export async function ensayar(autor: Autor, trabajo: (tx: Ejecutor) => Promise<unknown>): Promise<void> {
  try {
    await autor.actuar(async (tx) => {
      await trabajo(tx)
      throw new Ensayo()
    })
  } catch (causa) {
    if (!(causa instanceof Ensayo)) throw causa
  }
}

const bytesDeSobre = 64 * 1024

async function abrirEntrada(peticion: Request, limite: number): Promise<Entrada> {
  if (Number(peticion.headers.get('content-length')) > limite + bytesDeSobre) throw demasiadoGrande()
  const tipo = peticion.headers.get('content-type') ?? 'application/octet-stream'
  const cuerpo = peticion.body ?? new Blob([]).stream()
  if (!/^multipart\/form-data\b/i.test(tipo)) {
    return { tipo, cacheControl: cacheSegura(peticion.headers.get('cache-control')), cuerpo }
  }
  const formulario = await abrirFormulario(cuerpo, tipo)
  const segundos = formulario.campos.get('cacheControl')
  return {
    tipo: formulario.tipo,
    cacheControl: cacheSegura(segundos === undefined ? null : `max-age=${segundos}`),
    cuerpo: formulario.archivo,
  }
}

/** A harmless `cache-control`: the text becomes a header of every later download. */
function cacheSegura(pedida: string | null): string {
  return pedida && /^[\w=, -]{1,100}$/.test(pedida) ? pedida : 'no-cache'
}
