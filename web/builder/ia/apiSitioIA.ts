import { nombreArchivoSeguro } from '@/builder/archivos/nombreArchivoSeguro.ts'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import {
  type BorradorIA,
  esPlanDeEtapas,
  normalizarBorrador,
  type ResultadoIA,
} from '@/builder/ia/borrador/BorradorIA.ts'
import type { NombreEtapa } from '@/builder/ia/generacion/etapasPorPedir.ts'
import { ErrorSitioIA, llamarSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import type { PublicacionIA } from '@/builder/ia/revision/armarPublicacion.ts'
import { urlsFirmadasEvidencia } from '@/core/archivos/evidenciaPrivada.ts'
import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Json } from '@/core/backend/esquema.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { limiteSinCopia } from '@/core/conexion/limiteDeEspera.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { reducirImagen } from '@/core/imagenes/reducirImagen.ts'
import { tipoArchivo } from '@/core/imagenes/tipoDeImagen.ts'
import { subirImagenMarca } from '@/core/marca/subirImagenMarca.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { PlanDeEtapas } from '../../../supabase/functions/_comun/BorradorIA.ts'

const CUBO = 'sitio-ia'
const UN_ANO_EN_SEGUNDOS = '31536000'
/** All that a screen reads; the rest is as long as the site, and a run is looked at every three seconds. */
const COLUMNAS =
  'id, company_id, estado, entradas, archivos, resultado, etapas, error, created_at, updated_at' as const
const IMAGENES_POR_PETICION = 30
const LADO_DEL_LOGO = 800
const INTENTOS_DE_CAMBIO = 5

/** How much of the month's generations is used up. */
export interface CuotaIA {
  readonly usadas_mes: number
  readonly limite_mes: number
  readonly secciones_usadas: number
  readonly secciones_limite: number
  readonly disponible: boolean
  readonly secciones_disponible?: boolean
}

type Archivos = BorradorIA['archivos']

/** The backend as the generator's screens ask it. What goes wrong is thrown, unless a line says otherwise. */
export const apiSitioIA = {
  async ultimoBorrador(): Promise<BorradorIA | null> {
    const { data } = await clienteBackend
      .from('sitio_ia_borradores')
      .select(COLUMNAS)
      .order('created_at', { ascending: false })
      .limit(1)
      .maybeSingle()
      .throwOnError()
    return normalizarBorrador(data)
  },

  /** The proposal before this draft, which is there until the draft has one of its own. */
  async propuestaAnterior(id: string): Promise<BorradorIA | null> {
    const { data } = await clienteBackend
      .from('sitio_ia_borradores')
      .select(COLUMNAS)
      .neq('id', id)
      .not('resultado', 'is', null)
      .order('created_at', { ascending: false })
      .limit(1)
      .maybeSingle()
      .throwOnError()
    return normalizarBorrador(data)
  },

  async leerBorrador(id: string): Promise<BorradorIA | null> {
    const { data } = await clienteBackend
      .from('sitio_ia_borradores')
      .select(COLUMNAS)
      .eq('id', id)
      .maybeSingle()
      .throwOnError()
    return normalizarBorrador(data)
  },

  /** The design as this draft has published it last. */
  async disenoPublicado(id: string): Promise<unknown> {
    const { data } = await clienteBackend
      .from('sitio_ia_borradores')
      .select('sitio:visto->sitio')
      .eq('id', id)
      .maybeSingle()
      .throwOnError()
    return data?.sitio
  },

  async crearBorrador(): Promise<BorradorIA> {
    const { data } = await clienteBackend
      .from('sitio_ia_borradores')
      .insert({ estado: 'subiendo', entradas: {}, archivos: [] })
      .select(COLUMNAS)
      .single()
      .throwOnError()
    return normalizarBorrador(data) as BorradorIA
  },

  async guardarEntradas(id: string, entradas: BorradorIA['entradas']): Promise<void> {
    await clienteBackend
      .from('sitio_ia_borradores')
      .update({ entradas: { ...entradas } })
      .eq('id', id)
      .select('id')
      .single()
      .throwOnError()
  },

  /** Changes the draft's list of files as it is stored now, which another page may have added to. Gives it as it is then. */
  async cambiarArchivos(id: string, cambio: (archivos: Archivos) => Archivos): Promise<Archivos> {
    for (let vez = 0; vez < INTENTOS_DE_CAMBIO; vez++) {
      const guardado = await apiSitioIA.leerBorrador(id)
      if (!guardado) break
      const archivos = cambio(guardado.archivos)
      const { data } = await clienteBackend
        .from('sitio_ia_borradores')
        .update({ archivos: archivos as unknown as Json, estado: 'subiendo' })
        .eq('id', id)
        .eq('updated_at', guardado.updated_at)
        .select('id')
        .throwOnError()
      if (data.length > 0) return archivos
    }
    throw new Error('The list of files was not stored')
  },

  /** False when what is stored has not the mark `vista` any more: somebody else was there. */
  async guardarResultado(id: string, resultado: ResultadoIA, vista: string): Promise<boolean> {
    const { data } = await clienteBackend
      .from('sitio_ia_borradores')
      .update({ resultado: resultado as unknown as Json })
      .eq('id', id)
      .eq('resultado->>edicion', vista)
      .select('id')
      .throwOnError()
    return data.length > 0
  },

  /** Gives where the file lies. */
  async subirArchivo(empresa: string, borrador: string, archivo: File): Promise<string> {
    const ruta = `${empresa}/${borrador}/${nuevoUuid()}-${nombreArchivoSeguro(archivo.name)}`
    await subirArchivo(CUBO, ruta, archivo, {
      contentType: tipoArchivo(archivo),
      // The public copy has it too.
      cacheControl: UN_ANO_EN_SEGUNDOS,
      upsert: false,
    })
    return ruta
  },

  /** A file that stays behind harms nobody: the draft's list tells which ones count. */
  async borrarArchivo(ruta: string): Promise<void> {
    await clienteBackend.storage.from(CUBO).remove([ruta])
  },

  /** Addresses that show the files for an hour; without an answer, none. */
  async urlsFirmadas(rutas: readonly string[]): Promise<Readonly<Record<string, string>>> {
    return Object.fromEntries(await urlsFirmadasEvidencia(CUBO, rutas))
  },

  /** Null when it cannot be told. */
  async cuota(): Promise<CuotaIA | null> {
    const { data, error } = await rpcSeguro('sitio_ia_cuota', {} as never)
    if (error) console.warn('[sitio-ia] cuota', error.message)
    return data as CuotaIA | null
  },

  async iniciar(borrador_id: string): Promise<PlanDeEtapas> {
    const { etapas } = await llamarSitioIA({ accion: 'iniciar', borrador_id })
    if (!esPlanDeEtapas(etapas)) throw new ErrorSitioIA('No se pudo iniciar la generación.')
    return etapas
  },

  async etapa(borrador_id: string, etapa: NombreEtapa, parte = 0): Promise<void> {
    await llamarSitioIA({ accion: 'etapa', borrador_id, etapa, ...(etapa === 'menu' && { parte }) })
  },

  async regenerarSeccion(
    borrador_id: string,
    seccion_id: string,
    instrucciones: string,
  ): Promise<{ readonly seccion: SeccionSitio | null; readonly nota: string }> {
    const { seccion, nota } = await llamarSitioIA({
      accion: 'seccion',
      borrador_id,
      seccion_id,
      instrucciones,
    })
    return { seccion: (seccion ?? null) as SeccionSitio | null, nota: String(nota ?? '') }
  },

  /** Makes the uploaded logo the restaurant's own; gives what to store about it. */
  async publicarLogo(empresa: string, ruta: string): Promise<string> {
    const url = (await apiSitioIA.urlsFirmadas([ruta]))[ruta]
    if (!url) throw new Error('No encontramos el logo.')
    const respuesta = await fetch(url, { signal: limiteSinCopia() }).catch(() => null)
    if (!respuesta?.ok) throw new Error('No se pudo leer el logo.')
    const blob = await respuesta.blob()
    const archivo = new File([blob], 'logo.png', { type: blob.type || 'image/png' })
    return subirImagenMarca(
      empresa,
      'logo',
      await reducirImagen(archivo, { logo: true, lado: LADO_DEL_LOGO }),
    )
  },

  /**
   * Copies files of the draft to where the public sees them. One that is missing in the answer was not copied. Without `copiar`
   * the answer has those that are public already.
   */
  async publicarImagenes(
    borrador_id: string,
    rutas: readonly string[],
    { copiar = true } = {},
  ): Promise<Readonly<Record<string, string>>> {
    let copiadas: Readonly<Record<string, string>> = {}
    for (let i = 0; i < rutas.length; i += IMAGENES_POR_PETICION) {
      const lote = rutas.slice(i, i + IMAGENES_POR_PETICION)
      const { urls } = await llamarSitioIA({ accion: 'publicar_imagenes', borrador_id, rutas: lote, copiar })
      copiadas = { ...copiadas, ...(urls as typeof copiadas) }
    }
    return copiadas
  },

  /**
   * Gives what others have changed since the site was proposed: it is published then only with `encima`, which takes its
   * place. Once it is published there is none.
   */
  async publicar(
    borrador: string,
    publicacion: PublicacionIA,
    { encima = false } = {},
  ): Promise<readonly string[]> {
    const { error } = await rpcSeguro('sitio_ia_publicar', {
      p_borrador: borrador,
      p_publicacion: publicacion as unknown as Json,
      p_encima: encima,
    })
    if (error?.hint === 'sitio_cambiado') return error.details?.split('\n') ?? []
    if (error) throw new Error(error.message)
    return []
  },

  async nombresProductos(): Promise<readonly string[]> {
    const empresa = idEmpresaActual()
    if (!empresa) throw new Error('Sin empresa activa')
    const filas = await traerTodo(() =>
      clienteBackend.from('products').select('name').eq('company_id', empresa).order('id'),
    )
    return filas.map(({ name }) => name)
  },
}

export type ApiSitioIA = typeof apiSitioIA
