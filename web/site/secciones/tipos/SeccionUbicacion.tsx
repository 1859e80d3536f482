import { Clock, MapPin, Phone } from 'lucide-react'
import { Link } from 'react-router'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { formatearTelefono, soloDigitos } from '@/core/texto/telefono.ts'
import { textoDe } from '@/site/documento/camposDeDatos.ts'
import { urlBusquedaMapa } from '@/site/mapas.ts'
import { useContextoSitio } from '@/site/secciones/ContextoSitio.ts'
import { AvisoVistaPrevia } from '@/site/secciones/piezas/AvisoVistaPrevia.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { EncabezadoSeccion } from '@/site/secciones/piezas/EncabezadoSeccion.tsx'
import type { SeccionProps } from '@/site/secciones/SeccionProps.ts'
import { rutaPaginaSucursal } from '@/site/sucursales/paginaDeSucursal.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'
import { useSucursalesPublicas } from '@/site/sucursales/useSucursalesPublicas.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface Lugar {
  readonly clave: string
  readonly nombre: string
  readonly direccion: string
  readonly horario?: string
  readonly telefono?: string | undefined
  readonly whatsapp: string
  readonly busqueda: string
  readonly ruta?: string
}

/** Where to find the restaurant: its branches, or the address that it gives for itself. */
export function SeccionUbicacion({ datos }: SeccionProps) {
  const { sucursales, cargando } = useSucursalesPublicas()
  const { preview } = useContextoSitio()
  const lugares = sucursales.length > 0 || cargando ? sucursales.map(lugarDeSucursal) : lugarDeContacto()
  if (lugares.length === 0 && (cargando || !preview)) return null
  return (
    <section className="sitio-seccion sitio-banda-alt">
      <Contenedor
        className={unirClases('grid gap-10', lugares.length === 1 && 'md:grid-cols-2 md:items-center')}
      >
        <EncabezadoSeccion
          kicker="Visítanos"
          titulo={textoDe(datos.titulo) ?? 'Dónde encontrarnos'}
          subtitulo={textoDe(datos.texto)}
        />
        <ul className={unirClases('grid gap-5', lugares.length > 1 && 'md:grid-cols-2')}>
          {lugares.map((lugar) => (
            <li key={lugar.clave} className="sitio-tarjeta p-6 sm:p-8">
              <TarjetaLugar lugar={lugar} />
            </li>
          ))}
        </ul>
        {lugares.length === 0 && (
          <AvisoVistaPrevia>Aquí aparecerán tus sucursales (Configuración → Sucursales).</AvisoVistaPrevia>
        )}
      </Contenedor>
    </section>
  )
}

function TarjetaLugar({ lugar }: { readonly lugar: Lugar }) {
  const { nombre, direccion, horario, telefono, whatsapp, busqueda, ruta } = lugar
  return (
    <>
      <h3 className="sitio-h sitio-h-tarjeta">{ruta ? <Link to={ruta}>{nombre}</Link> : nombre}</h3>
      <ul className="sitio-texto mt-4 grid gap-2.5 [&_svg]:mt-1 [&_svg]:size-4.5 [&_svg]:shrink-0 [&>li]:flex [&>li]:gap-3">
        <li>
          <MapPin aria-hidden />
          {direccion}
        </li>
        {horario && (
          <li>
            <Clock aria-hidden />
            {horario}
          </li>
        )}
        {telefono && (
          <li>
            <Phone aria-hidden />
            <a href={`tel:${soloDigitos(telefono)}`}>{formatearTelefono(telefono)}</a>
          </li>
        )}
      </ul>
      <p className="mt-5 flex flex-wrap gap-x-6">
        <a
          href={urlBusquedaMapa(busqueda)}
          target="_blank"
          rel="noopener noreferrer"
          className="sitio-enlace"
        >
          Cómo llegar
        </a>
        {whatsapp && (
          <a
            href={`https://wa.me/${whatsapp}`}
            target="_blank"
            rel="noopener noreferrer"
            className="sitio-enlace"
          >
            WhatsApp
          </a>
        )}
      </p>
    </>
  )
}

function lugarDeSucursal(sucursal: SucursalPublica): Lugar {
  const { slug, nombre, direccion, horario, telefono, whatsapp, mapsQuery } = sucursal
  return {
    clave: slug,
    nombre,
    direccion,
    horario,
    telefono,
    whatsapp,
    busqueda: mapsQuery || direccion,
    ruta: rutaPaginaSucursal(sucursal),
  }
}

function lugarDeContacto(): readonly Lugar[] {
  const empresa = empresaActual()
  const { address, city, phone, whatsapp } = empresa?.contact ?? {}
  if (!address) return []
  const direccion = [address, city].filter(Boolean).join(', ')
  return [
    {
      clave: 'contacto',
      nombre: empresa?.name || 'Visítanos',
      direccion,
      telefono: phone,
      whatsapp: soloDigitos(whatsapp),
      busqueda: direccion,
    },
  ]
}
