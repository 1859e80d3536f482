import { join } from 'node:path'
import { Hono } from 'hono'
import type { Ajustes } from '../ajustes.ts'
import type { Plataforma } from '../plataforma.ts'
import { Almacen } from './almacen.ts'
import type { Archivos } from './contexto.ts'
import { rutasDeCubos } from './cubos.ts'
import { Enlaces } from './enlaces.ts'
import { responderError } from './errores.ts'
import { Imagenes } from './imagenes.ts'
import { entregarImagen } from './lectura.ts'
import { rutasDeObjetos } from './objetos.ts'

export const abrirAlmacen = ({ carpetaDatos }: Ajustes): Almacen =>
  new Almacen(join(carpetaDatos, 'archivos/objetos'))

export function crearStorage(plataforma: Plataforma): Hono {
  const archivos: Archivos = {
    ...plataforma,
    almacen: abrirAlmacen(plataforma.ajustes),
    imagenes: new Imagenes(join(plataforma.ajustes.carpetaDatos, 'archivos/imagenes')),
    enlaces: new Enlaces(plataforma.claves.firma),
  }
  archivos.almacen
    .barrer(plataforma.base)
    .catch((causa) => console.error('Leftover files could not be swept:', causa))

  const rutas = new Hono()
  rutas.onError(responderError)
  rutas.route('/bucket', rutasDeCubos(archivos))
  rutas.route('/object', rutasDeObjetos(archivos))
  for (const acceso of ['public', 'sign', 'authenticated'] as const) {
    rutas.get(`/render/image/${acceso}/:cubo/:nombre{.+}`, (c) => entregarImagen(archivos, c, acceso))
  }
  return rutas
}
