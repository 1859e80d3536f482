/*
 * Controls for the top of the ticket: logo, name, tagline, tax details and what is printed about
 * the branch. Every control is fed from valor and sends a change with only its own key, which the
 * caller merges into the section. The size choices sit inside the switch they depend on, so they
 * show only while it is on. The example data serve just to decide whether the branch name needs an
 * explanation.
 */
import type { ControlesDeSeccion } from '@/admin/marca/ticket/ControlesDeSeccion.ts'
import { AMarca } from '@/admin/marca/ticket/EnlaceDelDiseno.tsx'
import { InterruptorConDetalle } from '@/admin/marca/ticket/InterruptorConDetalle.tsx'
import { TextoDeTicket } from '@/admin/marca/ticket/TextoDeTicket.tsx'
import { paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { LIMITES_TICKET } from '@/printing/ticket/disenoTicket.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'

/**
 * The literal types from “as const” let the chosen value go straight into tamanoLogo without a
 * cast.
 */
const TAMANOS = [
  { valor: 'chico', etiqueta: 'Chico' },
  { valor: 'mediano', etiqueta: 'Mediano' },
  { valor: 'grande', etiqueta: 'Grande' },
] as const

export function ControlesEncabezado({ valor, cambiar, ejemplo }: ControlesDeSeccion<'encabezado'>) {
  // The tax id is the one text altered on its way in: it is put in capitals and loses all white
  // space, so “abc 010203 xx1” is kept as “ABC010203XX1”. Its label comes from the company's
  // country. For the branch name, the help is false when there are several branches, and
  // InterruptorConDetalle then draws no help at all.
  return (
    <>
      <InterruptorConDetalle
        etiqueta="Logo"
        ayuda={
          <>
            Se toma de <AMarca /> (logo del ticket o el principal).
          </>
        }
        valor={valor.logo}
        onCambio={(logo) => cambiar({ logo })}
      >
        <Segmentos
          aria-label="Tamaño del logo"
          valor={valor.tamanoLogo}
          opciones={TAMANOS}
          onCambio={(tamanoLogo) => cambiar({ tamanoLogo })}
        />
      </InterruptorConDetalle>
      <InterruptorConDetalle
        etiqueta="Nombre del restaurante"
        valor={valor.nombre}
        onCambio={(nombre) => cambiar({ nombre })}
      >
        <InterruptorConDetalle
          chico
          etiqueta="En letra grande"
          valor={valor.nombreGrande}
          onCambio={(nombreGrande) => cambiar({ nombreGrande })}
        />
      </InterruptorConDetalle>
      <TextoDeTicket
        etiqueta="Frase debajo del nombre"
        placeholder="Ej. Tacos al carbón desde 1998"
        limite={LIMITES_TICKET.frase}
        valor={valor.frase}
        onCambio={(frase) => cambiar({ frase })}
      />
      <TextoDeTicket
        etiqueta="Razón social"
        placeholder="Opcional"
        limite={LIMITES_TICKET.razonSocial}
        valor={valor.razonSocial}
        onCambio={(razonSocial) => cambiar({ razonSocial })}
      />
      <TextoDeTicket
        etiqueta={paisEmpresa().idFiscal}
        placeholder="Opcional"
        limite={LIMITES_TICKET.rfc}
        valor={valor.rfc}
        onCambio={(rfc) => cambiar({ rfc: rfc.toUpperCase().replace(/\s/g, '') })}
      />
      <TextoDeTicket
        etiqueta="Domicilio fiscal"
        placeholder="Opcional"
        limite={LIMITES_TICKET.direccionFiscal}
        valor={valor.direccionFiscal}
        onCambio={(direccionFiscal) => cambiar({ direccionFiscal })}
      />
      <h4 className="mt-2 text-sm font-semibold">De la sucursal que imprime</h4>
      <InterruptorConDetalle
        etiqueta="Nombre de la sucursal"
        ayuda={!ejemplo.variasSucursales && 'Solo sale si tienes más de una sucursal.'}
        valor={valor.sucursal}
        onCambio={(sucursal) => cambiar({ sucursal })}
      />
      <InterruptorConDetalle
        etiqueta="Dirección"
        valor={valor.direccionSucursal}
        onCambio={(direccionSucursal) => cambiar({ direccionSucursal })}
      />
      <InterruptorConDetalle
        etiqueta="Teléfono"
        valor={valor.telefonoSucursal}
        onCambio={(telefonoSucursal) => cambiar({ telefonoSucursal })}
      />
    </>
  )
}
