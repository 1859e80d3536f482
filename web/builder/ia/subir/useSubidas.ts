import { useEffect, useRef, useState } from 'react'
import { LIMITE_ARCHIVOS, validarArchivo } from '@/builder/archivos/validarArchivo.ts'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { textoErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import type { SubidaPendiente, ZonaSubida } from '@/builder/ia/subir/zonasSubida.ts'
import { reducirImagen } from '@/core/imagenes/reducirImagen.ts'
import { ErrorHeic, esHeic, tipoArchivo } from '@/core/imagenes/tipoDeImagen.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'
import type { ArchivoBorrador } from '../../../../supabase/functions/_comun/BorradorIA.ts'

type Lista = readonly ArchivoBorrador[]

export interface DatosDeSubida {
  readonly api: ApiSitioIA
  readonly companyId: string
  readonly borrador: BorradorIA
  /** Shows a file that was just stored without asking for its address. */
  readonly registrarUrl: (ruta: string, url: string) => void
  readonly onArchivos: (archivos: Lista) => void
}

const LARGO_DE_NOMBRE = 120

/**
 * The files of a draft while they are gathered. Any number are stored at once; the draft's list of them is written by one
 * save after the other, each on what the last one has left, so that none is lost.
 */
export function useSubidas({ api, companyId, borrador, registrarUrl, onArchivos }: DatosDeSubida) {
  const [pendientes, setPendientes] = useState<readonly SubidaPendiente[]>([])
  const lista = useRef<Lista>(borrador.archivos)
  const cadena = useRef<Promise<void>>(Promise.resolve())
  useEffect(() => {
    lista.current = borrador.archivos
  }, [borrador.archivos])

  function guardar(cambio: (archivos: Lista) => Lista): Promise<void> {
    cadena.current = cadena.current.then(async () => {
      const archivos = cambio(lista.current)
      lista.current = archivos
      onArchivos(archivos)
      await api
        .actualizarBorrador(borrador.id, { archivos, estado: 'subiendo' })
        .catch(() => avisar.error('No se pudo guardar la lista de archivos. Revisa tu conexión.'))
    })
    return cadena.current
  }

  async function quitar({ ruta }: ArchivoBorrador): Promise<void> {
    await guardar((archivos) => archivos.filter((archivo) => archivo.ruta !== ruta))
    void api.borrarArchivo(ruta).catch(() => {})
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
    const local = conVista ? URL.createObjectURL(archivo) : null
    const nueva: SubidaPendiente = { id, tipo, nombre: archivo.name, local, estado: 'reduciendo', error: '' }
    const poner = (cambio: Partial<SubidaPendiente>) =>
      setPendientes((antes) => antes.map((una) => (una.id === id ? { ...una, ...cambio } : una)))
    setPendientes((antes) => [...antes, nueva])
    try {
      const reducido = await reducirImagen(archivo, { logo: tipo === 'logo' })
      poner({ estado: 'subiendo' })
      const ruta = await api.subirArchivo(companyId, borrador.id, reducido)
      if (local) registrarUrl(ruta, local)
      const nombre = archivo.name.slice(0, LARGO_DE_NOMBRE)
      await guardar((archivos) => [...archivos, { ruta, tipo, mime: tipoArchivo(reducido), nombre }])
      descartar(id)
    } catch (causa) {
      const error = (await textoErrorSitioIA(causa)) || 'No se pudo subir'
      poner({ estado: 'error', error })
      if (causa instanceof ErrorHeic) avisar.error(`${archivo.name}: ${error}`)
    }
  }

  const descartar = (id: string) => setPendientes((antes) => antes.filter((una) => una.id !== id))

  return { pendientes, agregar, quitar, descartar }
}
