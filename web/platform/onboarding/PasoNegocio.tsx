/*
 * Edits the restaurant's name, contact data and time zone, and saves only what differs from the
 * values read when the step opened. Those first values, leida, are the base both for the stored
 * draft and for the save. On submit the social links are checked, the changes are written, the
 * parent's state is updated, the draft is cleared, and only then is the step recorded through
 * onListo. A failure in checking or writing stops this chain and leaves the draft in place.
 */
import { type ComponentProps, type SubmitEvent, useState } from 'react'
import { Link } from 'react-router'
import { zonasParaSucursal } from '@/admin/sucursales/zonasParaSucursal.ts'
import { cambiosDe } from '@/core/backend/filas.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { validarRedSocial } from '@/core/enlaces/validarRedSocial.ts'
import { avisarFallo, SOBRE_EL_PASO } from '@/platform/onboarding/avisarFallo.ts'
import { BotonesPaso } from '@/platform/onboarding/BotonesPaso.tsx'
import type { EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'
import { guardarNegocio } from '@/platform/onboarding/guardarNegocio.ts'
import { horaEnZona } from '@/platform/onboarding/horaEnZona.ts'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { useBorradorPaso } from '@/platform/onboarding/useBorradorPaso.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface PasoNegocioProps extends PantallaDePaso {
  readonly estado: EstadoOnboarding
  /**
   * Takes a function rather than a state, so that the saved values are laid over whatever the
   * parent holds by then.
   */
  readonly onCambio: (cambiar: (estado: EstadoOnboarding) => EstadoOnboarding) => void
}

/**
 * Missing contact fields become empty strings, which keeps the inputs controlled from the first
 * render. The zone is not part of estado and comes from the current company.
 */
const formaDe = ({ nombre, contact }: EstadoOnboarding) => ({
  nombre,
  phone: contact.phone ?? '',
  whatsapp: contact.whatsapp ?? '',
  email: contact.email ?? '',
  city: contact.city ?? '',
  instagram: contact.instagram ?? '',
  facebook: contact.facebook ?? '',
  address: contact.address ?? '',
  zona: zonaHorariaEmpresa(),
})

/** The restaurant's name and how to reach it. */
export function PasoNegocio({ estado, onCambio, onListo, onSaltar }: PasoNegocioProps) {
  const { refresh } = useTenant()
  // Read once and kept through later renders. Were it derived from estado each time, the base for
  // the comparison would move under what the person has typed.
  const [leida] = useState(() => formaDe(estado))
  const {
    valor: forma,
    setValor: setForma,
    limpiar,
  } = useBorradorPaso('negocio', () => leida, {
    // The rest may be changed in the settings, to which this step leads, before the page is opened again.
    guardar: (forma) => cambiosDe(forma, leida),
    // A field that is not in the draft takes the value just read, so a draft holding only the
    // phone brings back only the phone.
    restaurar: (cambios) => ({ ...leida, ...cambios }),
  })
  // Based on the zone first read, not on the one chosen, so the options stay put while the person
  // picks. With a single option the selector is not shown and the zone stays as read.
  const zonas = zonasParaSucursal(leida.zona, '')

  // Builds one text field bound to its key in the form. The extra props are spread first, so they
  // cannot replace value or onChange. The zone is excluded because it has its own selector.
  const campo = (
    clave: Exclude<keyof typeof forma, 'zona'>,
    etiqueta: string,
    mas: ComponentProps<'input'> = {},
  ) => (
    <Campo etiqueta={etiqueta}>
      <Entrada
        {...mas}
        value={forma[clave]}
        onChange={({ target }) => setForma((actual) => ({ ...actual, [clave]: target.value }))}
      />
    </Campo>
  )

  async function guardar(): Promise<void> {
    // Both links are checked before anything is written, whether or not they were changed, so a
    // refused one leaves nothing half saved.
    const instagram = validarRedSocial('instagram', forma.instagram)
    if (!instagram.ok) return avisar.error(instagram.error, { sobre: SOBRE_EL_PASO })
    const facebook = validarRedSocial('facebook', forma.facebook)
    if (!facebook.ok) return avisar.error(facebook.error, { sobre: SOBRE_EL_PASO })
    // The rest may have been changed in the settings meanwhile.
    const { nombre, zona, ...contacto } = cambiosDe(forma, leida)
    // The checked form replaces the typed one only if the field is among the changes; an untouched
    // link is not sent. A link without a value is sent as an empty string, so that clearing it
    // counts as a change.
    if (contacto.instagram !== undefined) contacto.instagram = instagram.valor ?? ''
    if (contacto.facebook !== undefined) contacto.facebook = facebook.valor ?? ''
    try {
      const guardado = await guardarNegocio(estado, { nombre, zona, contacto })
      onCambio((actual) => ({ ...actual, ...guardado }))
    } catch (error) {
      return avisarFallo(error)
    }
    // Reached only after a successful write. Cleared any earlier, a failed save would cost the
    // person the draft.
    limpiar()
    // Not awaited: the next step does not have to wait for the company to be read again.
    void refresh()
    await onListo()
  }

  const [guardando, enviar] = useTarea(async (evento: SubmitEvent) => {
    // Has to come before the first await, or the browser would submit the form itself and reload
    // the page.
    evento.preventDefault()
    await guardar()
  })

  return (
    <form onSubmit={enviar} className="grid gap-5">
      <h2 className="text-lg font-semibold">Datos del negocio</h2>
      {/* What is typed while the step is saved would go with it. */}
      <ConjuntoCampos disabled={guardando} className="grid min-w-0 gap-5">
        {campo('nombre', 'Nombre del restaurante', { required: true, minLength: 2, maxLength: 120 })}
        <div className="grid gap-5 sm:grid-cols-2">
          {campo('phone', 'Teléfono', { type: 'tel', autoComplete: 'tel' })}
          {campo('whatsapp', 'WhatsApp', { type: 'tel' })}
          {campo('email', 'Correo de contacto', { type: 'email' })}
          {campo('city', 'Ciudad')}
          {campo('instagram', 'Instagram', { placeholder: '@turestaurante', autoCapitalize: 'none' })}
          {campo('facebook', 'Facebook', { autoCapitalize: 'none' })}
        </div>
        {campo('address', 'Dirección general')}
        {zonas.length > 1 && (
          <Campo etiqueta="¿Qué hora es en tu restaurante?" ayuda="De ella dependen tu horario y tus cortes.">
            <Selector
              valor={forma.zona}
              onCambio={(zona) => setForma((actual) => ({ ...actual, zona }))}
              opciones={zonas.map((zona) => ({ valor: zona, etiqueta: horaEnZona(zona) }))}
            />
          </Campo>
        )}
      </ConjuntoCampos>
      <p className="text-sm text-muted-foreground">
        Tu logo y colores los puedes subir después en{' '}
        <Link to="/pos/configuracion" className="font-medium text-enfasis underline underline-offset-4">
          Configuración
        </Link>
      </p>
      <BotonesPaso guardando={guardando} onSaltar={onSaltar} />
    </form>
  )
}
