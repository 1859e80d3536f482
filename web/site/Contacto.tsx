import { Clock, type LucideIcon, MapPin, MessageCircle, Phone } from 'lucide-react'
import type { ReactNode } from 'react'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { enlaceDeLlamada } from '@/core/texto/telefono.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { EncabezadoPagina } from '@/site/informacion/EncabezadoPagina.tsx'
import { useContacto } from '@/site/informacion/useContacto.ts'
import { useHorariosDePedidos } from '@/site/informacion/useHorariosDePedidos.ts'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'
import { GlifoWhatsApp } from '@/site/secciones/piezas/GlifoWhatsApp.tsx'
import { seoDePagina } from '@/site/seo/seoDePagina.ts'
import { useSeo } from '@/site/seo/useSeo.ts'

/** Where the restaurant is, when it takes orders, and how to write to it. */
export default function Contacto() {
  useSeo(seoDePagina('/contacto'))
  const { domicilio, telefono, whatsapp } = useContacto()
  const horarios = useHorariosDePedidos()
  return (
    <div className="sitio sitio-resplandor min-h-dvh">
      <EncabezadoPagina titulo="Contacto" texto="Estamos para servirte. Escríbenos o visítanos." />
      <Contenedor className="grid gap-4 pb-14 md:auto-cols-fr md:grid-flow-col md:gap-6">
        {(domicilio || seOfrece('sucursales')) && (
          <Tarjeta Icono={MapPin} titulo="Ubicación">
            <p>{domicilio || 'Consulta nuestras sucursales.'}</p>
          </Tarjeta>
        )}
        {horarios?.length !== 0 && (
          <Tarjeta Icono={Clock} titulo="Horario de pedidos">
            {horarios ? (
              <ul className="grid gap-3">
                {horarios.map(({ sucursales, horas, dias }) => (
                  <li key={horas + dias}>
                    {sucursales.length > 0 && <strong>{unirConY(sucursales)}</strong>}
                    <p className="tabular-nums">{horas}</p>
                    <p>{dias}</p>
                  </li>
                ))}
              </ul>
            ) : (
              <div aria-busy className="sitio-espera sitio-r h-20" />
            )}
          </Tarjeta>
        )}
        {whatsapp && (
          <Tarjeta Icono={MessageCircle} titulo="WhatsApp">
            <p className="tabular-nums">{whatsapp.numero}</p>
            <a
              href={whatsapp.enlace}
              target="_blank"
              rel="noopener noreferrer"
              className="sitio-btn sitio-btn-primario mt-3"
            >
              <GlifoWhatsApp />
              Escríbenos por WhatsApp
            </a>
          </Tarjeta>
        )}
        {!whatsapp && telefono && (
          <Tarjeta Icono={Phone} titulo="Teléfono">
            <a href={enlaceDeLlamada(telefono)} className="tabular-nums underline underline-offset-4">
              {telefono}
            </a>
          </Tarjeta>
        )}
      </Contenedor>
    </div>
  )
}

interface TarjetaProps {
  readonly Icono: LucideIcon
  readonly titulo: string
  readonly children: ReactNode
}

function Tarjeta({ Icono, titulo, children }: TarjetaProps) {
  return (
    <section className="sitio-tarjeta p-6 sm:p-7">
      <span className="sitio-icono">
        <Icono aria-hidden className="size-6" strokeWidth={1.75} />
      </span>
      <h2 className="sitio-h sitio-h-tarjeta mt-4">{titulo}</h2>
      <div className="sitio-texto mt-2 text-pretty">{children}</div>
    </section>
  )
}
