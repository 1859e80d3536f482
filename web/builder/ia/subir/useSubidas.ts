import { useEffect, useRef, useState } from 'react'
import { LIMITE_ARCHIVOS, validarArchivo } from '@/builder/archivos/validarArchivo.ts'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { textoErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import { porTurnos } from '@/builder/ia/subir/porTurnos.ts'
import type { SubidaPendiente, ZonaSubida } from '@/builder/ia/subir/zonasSubida.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { exigirImagen } from '@/core/imagenes/exigirImagen.ts'
import { reducirImagen } from '@/core/imagenes/reducirImagen.ts'
import { ErrorHeic, esHeic, tipoArchivo } from '@/core/imagenes/tipoDeImagen.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'
import type { ArchivoBorrador } from '../../../../supabase/functions/_comun/BorradorIA.ts'

type Lista = readonly ArchivoBorrador[]
type Cambio = (archivos: Lista) => Lista

export interface DatosDeSubida {
  readonly api: ApiSitioIA
  readonly companyId: string
  readonly borrador: BorradorIA
  /** Shows a file that was just stored without asking for its address. */
  readonly registrarUrl: (ruta: string, url: string) => void
  readonly onArchivos: (archivos: Lista) => void
}

const LARGO_DE_NOMBRE = 120
const sin =
  (ruta: string): Cambio =>
  (archivos) =>
    archivos.filter((archivo) => archivo.ruta !== ruta)

/** Photos that are made smaller at once fill a phone's memory, and on a slow line none of many would arrive in time. */
const A_LA_VEZ = 3

/**
 * The files of a draft while they are gathered. Several are stored at once; the draft's list of them is written by one
 * save after the other, each on what is stored then, so that none is lost, nor those of another open page.
 */
export function useSubidas({ api, companyId, borrador, registrarUrl, onArchivos }: DatosDeSubida) {
  const [pendientes, setPendientes] = useState<readonly SubidaPendiente[]>([])
  const [enTurno] = useState(() => porTurnos(A_LA_VEZ))
  const lista = useRef<Lista>(borrador.archivos)
  const cadena = useRef<Promise<unknown>>(Promise.resolve())
  const sinGuardar = useRef<readonly Cambio[]>([])
  const [falta, setFalta] = useState(false)
  useEffect(() => {
    lista.current = borrador.archivos
  }, [borrador.archivos])
  useReintento(falta, () => guardar())

  function mostrar(archivos: Lista): void {
    lista.current = archivos
    onArchivos(archivos)
  }

  /** Writes a change to the list, with those that could not be written before; true once all are stored. */
  function guardar(cambio?: Cambio): Promise<boolean> {
    const turno = cadena.current.then(async () => {
      if (cambio) {
        sinGuardar.current = [...sinGuardar.current, cambio]
        mostrar(cambio(lista.current))
      }
      const cambios = sinGuardar.current
      if (cambios.length === 0) return true
      try {
        const archivos = await api.cambiarArchivos(borrador.id, (guardados) =>
          cambios.reduce((antes, uno) => uno(antes), guardados),
        )
        sinGuardar.current = []
        mostrar(archivos)
      } catch {
        if (cambio) avisar.error('No se pudo guardar la lista de archivos. Revisa tu conexión.')
      }
      setFalta(sinGuardar.current.length > 0)
      return sinGuardar.current.length === 0
    })
    cadena.current = turno
    return turno
  }

  async function quitar({ ruta }: ArchivoBorrador): Promise<void> {
    const quitado = await guardar(sin(ruta))
    // The proposal that the draft has already goes on with its photos, until the draft goes with all its files.
    if (quitado && !borrador.resultado) void api.borrarArchivo(ruta).catch(() => {})
  }

  async function agregar({ tipo, titulo, permitePdf }: ZonaSubida, elegidos: readonly File[]): Promise<void> {
    if (elegidos.length === 0) return
    const limite = LIMITE_ARCHIVOS[tipo]
    const guardados = lista.current.filter((archivo) => archivo.tipo === tipo)
    const enCamino = pendientes.filter((una) => una.tipo === tipo && una.estado !== 'error').length
    const lugar = limite - guardados.length - enCamino
    const [logo] = tipo === 'logo' ? guardados : []
    if (lugar <= 0 && !logo) return avisar.error(`Ya tienes el máximo de ${limite} en “${titulo}”.`)
    if (lugar <= 0 && logo) await quitar(logo)

    const tomados = elegidos.slice(0, tipo === 'logo' ? 1 : lugar)
    if (elegidos.length > tomados.length)
      avisar.alerta(`Solo se agregaron ${tomados.length}; el máximo es ${limite}.`)
    for (const archivo of tomados) {
      const problema = validarArchivo(archivo, permitePdf)
      if (problema) avisar.error(`${archivo.name}: ${problema}`)
      else void subir(tipo, archivo)
    }
  }

  async function subir(tipo: ArchivoBorrador['tipo'], archivo: File): Promise<void> {
    const id = nuevoUuid()
    const conVista = archivo.type.startsWith('image/') && !esHeic(tipoArchivo(archivo))
    try {
      if (conVista) await exigirImagen(archivo)
    } catch (causa) {
      return avisar.error(mensajeDeError(causa))
    }
    const local = conVista ? URL.createObjectURL(archivo) : null
    const nueva: SubidaPendiente = { id, tipo, nombre: archivo.name, local, estado: 'reduciendo', error: '' }
    const poner = (cambio: Partial<SubidaPendiente>) =>
      setPendientes((antes) => antes.map((una) => (una.id === id ? { ...una, ...cambio } : una)))
    setPendientes((antes) => [...antes, nueva])
    try {
      const { ruta, mime } = await enTurno(async () => {
        const reducido = await reducirImagen(archivo, { logo: tipo === 'logo' })
        poner({ estado: 'subiendo' })
        return {
          ruta: await api.subirArchivo(companyId, borrador.id, reducido),
          mime: tipoArchivo(reducido),
        }
      })
      if (local) registrarUrl(ruta, local)
      const subido = { ruta, tipo, mime, nombre: archivo.name.slice(0, LARGO_DE_NOMBRE) }
      // A save without an answer may have been done: written again, the file is there once.
      await guardar((archivos) => [...sin(ruta)(archivos), subido])
      descartar(id)
    } catch (causa) {
      const error = (await textoErrorSitioIA(causa)) || 'No se pudo subir'
      poner({ estado: 'error', error })
      if (causa instanceof ErrorHeic) avisar.error(`${archivo.name}: ${error}`)
    }
  }

  const descartar = (id: string) => setPendientes((antes) => antes.filter((una) => una.id !== id))

  return { pendientes, falta, agregar, quitar, descartar, guardar }
}
