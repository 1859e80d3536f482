import { useQueryClient } from '@tanstack/react-query'
import { ArrowDown, ArrowUp, Eye, EyeOff, Images, Trash2, Upload } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { FotoGuardada } from '@/menu/fotos/FotoGuardada.tsx'
import {
  agregarBanner,
  type Banner,
  cambiarBanner,
  eliminarBanner,
  leerBanners,
  moverBanner,
} from '@/menu/slideshow/bannersGuardados.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonArchivo } from '@/ui/BotonArchivo.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** The images that rotate above the menu on the restaurant's site. */
export function SlideshowMenu() {
  const empresa = idEmpresaActual()
  const cache = useQueryClient()
  const { datos: banners, falla } = useLectura({
    clave: ['menu-banners-admin', empresa],
    leer: () => leerBanners(empresa ?? ''),
    activa: empresa !== null,
    recordada: true,
  })
  const [ocupado, setOcupado] = useState<'subiendo' | 'cambiando' | null>(null)

  async function refrescar(): Promise<void> {
    await Promise.all(
      ['menu-banners-admin', 'menu-banners'].map((clave) => cache.invalidateQueries({ queryKey: [clave] })),
    )
  }

  async function subir(archivos: readonly File[]): Promise<void> {
    if (!banners) return
    setOcupado('subiendo')
    let lugar = Math.max(0, ...banners.map(({ sort_order }) => sort_order))
    try {
      for (const archivo of archivos) {
        const info = await agregarBanner(archivo, ++lugar)
        avisar.exito('Imagen agregada', { descripcion: `Optimizada: ${info}` })
      }
    } catch (causa) {
      avisar.error('No se pudo subir', { descripcion: mensajeDeError(causa) })
    }
    // The upload is over, even if the list is long in coming.
    setOcupado('cambiando')
    await refrescar()
    setOcupado(null)
  }

  /** One change at a time: the next press counts once the list shows the last one's outcome. */
  async function hacer(accion: () => Promise<unknown>, exito?: string): Promise<void> {
    if (ocupado) return
    setOcupado('cambiando')
    try {
      await accion()
      if (exito) avisar.exito(exito)
    } catch (causa) {
      avisar.error('Error', { descripcion: mensajeDeError(causa) })
    }
    await refrescar()
    setOcupado(null)
  }

  return (
    <Tarjeta className="max-w-3xl">
      <div className="flex flex-wrap items-start justify-between gap-4">
        <div className="max-w-md">
          <h2 className="font-semibold">Slideshow del menú</h2>
          <p className="mt-1 text-sm text-pretty text-muted-foreground">
            Imágenes que rotan arriba del menú en el sitio del cliente. Se comprimen solas al subirlas.
          </p>
        </div>
        <BotonArchivo
          nombre="Imágenes del slideshow"
          accept="image/*"
          multiple
          onElegir={(archivos) => void subir(archivos)}
          className="max-sm:w-full"
          ocupado={ocupado === 'subiendo'}
          disabled={!banners || ocupado !== null}
        >
          {ocupado === 'subiendo' ? (
            'Optimizando y subiendo…'
          ) : (
            <>
              <Upload aria-hidden />
              Subir imágenes
            </>
          )}
        </BotonArchivo>
      </div>
      {!banners ? (
        <div className="grid justify-items-center gap-3 py-10">
          <p role="status" className="text-sm text-muted-foreground">
            Cargando…
          </p>
          <AvisoDeLectura falla={falla} />
        </div>
      ) : banners.length === 0 ? (
        <EstadoVacio
          icono={Images}
          titulo="Aún no hay imágenes"
          texto="Sube fotos de tus platillos o promociones; se mostrarán rotando arriba del menú."
        />
      ) : (
        <ul className="mt-5 divide-y border-t">
          {banners.map((banner, lugar) => (
            <FilaBanner key={banner.id} banner={banner} numero={lugar + 1}>
              <BotonIcono
                icono={ArrowUp}
                etiqueta="Subir"
                disabled={lugar === 0}
                onClick={() => void hacer(() => moverBanner(banner, banners[lugar - 1], true))}
              />
              <BotonIcono
                icono={ArrowDown}
                etiqueta="Bajar"
                disabled={lugar === banners.length - 1}
                onClick={() => void hacer(() => moverBanner(banner, banners[lugar + 1], false))}
              />
              <BotonIcono
                icono={banner.is_active ? EyeOff : Eye}
                etiqueta={banner.is_active ? 'Ocultar' : 'Mostrar'}
                onClick={() => void hacer(() => cambiarBanner(banner.id, { is_active: !banner.is_active }))}
              />
              <BotonIcono
                icono={Trash2}
                etiqueta="Eliminar"
                onClick={() => void hacer(() => eliminarBanner(banner), 'Imagen eliminada')}
              />
            </FilaBanner>
          ))}
        </ul>
      )}
    </Tarjeta>
  )
}

interface FilaBannerProps {
  readonly banner: Banner
  /** The image's place in the slideshow, from 1 on. */
  readonly numero: number
  readonly children: ReactNode
}

function FilaBanner({ banner: { image_url, title, is_active }, numero, children }: FilaBannerProps) {
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-1 py-3">
      <FotoGuardada
        url={image_url}
        medida={256}
        alt={title || `Banner ${numero}`}
        className={unirClases('aspect-video w-28 rounded-lg', !is_active && 'opacity-45 grayscale')}
      />
      <div className="min-w-24 flex-1 text-sm">
        <p className="font-medium">Imagen {numero}</p>
        <p className="text-muted-foreground">{is_active ? 'Visible' : 'Oculta'}</p>
      </div>
      <div className="flex max-sm:w-full max-sm:justify-end">{children}</div>
    </li>
  )
}
