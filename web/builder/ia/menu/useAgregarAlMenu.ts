import { useEffect, useRef } from 'react'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { esRefArchivo, rutaRefArchivo } from '@/builder/secciones/FotoBorrador.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { type EnvioDeMenu, prepararEnvio } from '@/menu/importar/EnvioDeMenu.ts'
import { enviarMenu } from '@/menu/importar/enviarMenu.ts'
import type { ProductoMenuIA } from '@/menu/importar/separarFilasMenu.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface DatosDeImportacion {
  readonly api: ApiSitioIA
  readonly borradorId: string
  /** Photos that no browser of a visitor could show. */
  readonly noPublicables: ReadonlySet<string>
  readonly onImportado: () => void
}

export interface ImportacionDeMenu {
  readonly importando: boolean
  readonly agregar: (productos: readonly ProductoMenuIA[], conFotos: boolean) => Promise<void>
}

/**
 * Adds reviewed dishes to the restaurant's menu. Another try after a failure doubles none of them. It belongs to what stays
 * while the dishes are out of sight: begun there a second time, they would be added twice.
 */
export function useAgregarAlMenu({
  api,
  borradorId,
  noPublicables,
  onImportado,
}: DatosDeImportacion): ImportacionDeMenu {
  const envio = useRef<EnvioDeMenu | undefined>(undefined)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another draft has other dishes
  useEffect(() => {
    envio.current = undefined
  }, [borradorId])

  async function fotosPublicas(productos: readonly ProductoMenuIA[]) {
    const rutas = new Set(productos.flatMap(({ foto }) => (esRefArchivo(foto) ? rutaRefArchivo(foto) : [])))
    try {
      return await api.publicarImagenes(
        borradorId,
        [...rutas].filter((ruta) => !noPublicables.has(ruta)),
      )
    } catch {
      avisar.alerta('No se pudieron copiar las fotos; los platillos se agregan sin foto.')
      return {}
    }
  }

  const [importando, agregar] = useTarea(async (productos: readonly ProductoMenuIA[], conFotos: boolean) => {
    try {
      const empresa = idEmpresaActual()
      if (!empresa) throw new Error('Sin empresa activa')
      const urls = conFotos ? await fotosPublicas(productos) : {}
      const filas = productos.map(({ foto, ...producto }) => ({
        ...producto,
        image_url: (esRefArchivo(foto) && urls[rutaRefArchivo(foto)]) || null,
      }))
      envio.current = prepararEnvio(filas, envio.current)
      await enviarMenu(empresa, envio.current, (avance) => {
        envio.current = avance
      })
      envio.current = undefined
      const s = productos.length === 1 ? '' : 's'
      avisar.exito(`${productos.length} platillo${s} agregado${s} a tu menú`)
      onImportado()
    } catch (causa) {
      avisar.error(mensajeDeError(causa, 'No se pudo agregar al menú'))
    }
  })

  return { importando, agregar }
}
