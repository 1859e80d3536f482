/*
 * Edits the restaurant's brand and stores what was changed. The company becomes a profile of plain
 * texts, `useEdicion` holds the edits on top of it, and `lazo` ties each field to its key in that
 * profile. On submit the profile is validated, a new currency is confirmed, and the differences go
 * to the backend; its answer then becomes the new base for comparing. The full and the short form
 * share all of this and differ in the fields they show, check and send.
 */
import { type ReactNode, type SubmitEvent, useMemo, useState } from 'react'
import { CampoImagenMarca } from '@/admin/marca/CampoImagenMarca.tsx'
import { CampoTextoMarca } from '@/admin/marca/CampoTextoMarca.tsx'
import { EntradaColorMarca } from '@/admin/marca/EntradaColorMarca.tsx'
import {
  type CampoMarca,
  COLOR_PRINCIPAL_POR_OMISION,
  COLOR_SECUNDARIO_POR_OMISION,
  cambiosDeMarca,
  enOtroPais,
  perfilMarcaDesdeEmpresa,
  type VarianteMarca,
} from '@/admin/marca/PerfilMarca.ts'
import type { ClaveDeTexto } from '@/admin/marca/textosMarca.ts'
import { useEmpresaAlDia } from '@/admin/marca/useEmpresaAlDia.ts'
import { VistaPreviaMarca } from '@/admin/marca/VistaPreviaMarca.tsx'
import { validarMarca } from '@/admin/marca/validarMarca.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useEdicion } from '@/core/colecciones/useEdicion.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BarraGuardar } from '@/ui/BarraGuardar.tsx'
import { confirmar, type Pregunta } from '@/ui/confirmar.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface FormularioMarcaProps {
  /**
   * Also handed to the validation and to the building of the changes, so a field that the short
   * form lacks can neither block a save nor be sent.
   */
  readonly variante?: VarianteMarca
  /** Gets the restaurant as it reads after a change was stored. */
  readonly onSaved?: (empresa: Empresa) => void
  readonly guardarLabel?: string
  readonly className?: string
}

/** The restaurant's name, pictures, colours, contact data and regional settings. */
export function FormularioMarca({
  variante = 'completo',
  onSaved,
  guardarLabel = 'Guardar marca',
  className,
}: FormularioMarcaProps) {
  const { company, refresh } = useEmpresaAlDia()
  // `perfilMarcaDesdeEmpresa` builds a new object on each call; the memo keeps the same one until
  // the company itself changes.
  const registro = useMemo(() => perfilMarcaDesdeEmpresa(company), [company])
  // `perfil` is what the fields show, and `guardado` what is stored. Their differences are what
  // gets sent.
  const { editado: perfil, guardado, hayCambios, editar, descartar, alGuardar } = useEdicion(registro)
  const [guardando, setGuardando] = useState(false)
  const completo = variante === 'completo'

  // A field's value and its setter, ready to be spread into the component.
  const lazo = (clave: CampoMarca) => ({
    valor: perfil[clave],
    // A new country may bring its clock, currency, language and tax along. It is compared with the
    // stored country because a code is typed letter by letter: on the way from MX to CL the field
    // holds "C", which matches no country and so changes nothing else.
    onCambio: (valor: string) =>
      editar((actual) =>
        clave === 'country' ? enOtroPais(actual, guardado.country, valor) : { ...actual, [clave]: valor },
      ),
  })
  // Fields appear in the order of the keys. The name is the one being typed, so help texts that
  // mention it follow at once.
  const textos = (...claves: readonly ClaveDeTexto[]) =>
    claves.map((clave) => <CampoTextoMarca key={clave} clave={clave} nombre={perfil.name} {...lazo(clave)} />)

  // The order matters: nothing is sent before the profile is valid and a new currency confirmed,
  // and `onSaved` is called after the company has been read again.
  async function guardar(evento: SubmitEvent) {
    evento.preventDefault()
    if (!company) return
    const falta = validarMarca(perfil, variante)
    if (falta) return avisar.error(falta)
    // Compared with the stored currency, so the question also comes when a change of country
    // brought the new one.
    if (perfil.currency !== guardado.currency && !(await confirmar(preguntaPorMoneda(perfil.currency))))
      return
    setGuardando(true)
    const { data, error } = await rpcSeguro(
      'update_company_profile',
      cambiosDeMarca(perfil, guardado, variante),
    )
    setGuardando(false)
    // Leaves before `alGuardar`, so after a failure the edits stay in the form and can be sent
    // again.
    if (error) return avisar.error(mensajeDeError(error, 'No se pudo guardar'))
    // The answer is laid over the company at hand, so fields it does not mention keep their value.
    const empresa: Empresa = { ...company, ...(data as Partial<Empresa>) }
    // Takes the profile as it was sent along with the one now stored. What was typed while the
    // save was on its way differs from the first and stays as an unsaved edit.
    alGuardar(perfil, perfilMarcaDesdeEmpresa(empresa))
    await refresh()
    avisar.exito('Marca guardada')
    onSaved?.(empresa)
  }

  const logo = (
    <CampoImagenMarca
      etiqueta="Logo"
      tipo="logo"
      ayuda="Se usa en el sitio, el POS y los correos."
      {...lazo('logo_url')}
    />
  )
  // A fragment, so that each colour and the preview are cells of the grid around them. The preview
  // gets the edited values and shows colours before they are saved.
  const colores = (
    <>
      <EntradaColorMarca
        etiqueta="Principal"
        porOmision={COLOR_PRINCIPAL_POR_OMISION}
        {...lazo('primary_color')}
      />
      <EntradaColorMarca
        etiqueta="Secundario"
        porOmision={COLOR_SECUNDARIO_POR_OMISION}
        {...lazo('secondary_color')}
      />
      <VistaPreviaMarca
        nombre={perfil.name}
        logoUrl={perfil.logo_url}
        logoClaroUrl={perfil.logo_light_url}
        principal={perfil.primary_color}
        secundario={perfil.secondary_color}
      />
    </>
  )

  // `noValidate` keeps the browser's own checks from stopping the submit before `validarMarca`
  // gives its message.
  return (
    <form onSubmit={guardar} noValidate className={unirClases('grid min-w-0 gap-8', className)}>
      {completo ? (
        <>
          <Seccion titulo="Identidad">
            {textos('name')}
            {logo}
            <CampoImagenMarca
              etiqueta="Logo claro"
              tipo="logo-claro"
              ayuda="Versión para fondos oscuros (opcional)."
              fondoOscuro
              {...lazo('logo_light_url')}
            />
            <CampoImagenMarca
              etiqueta="Logo del ticket"
              tipo="ticket"
              ayuda="Blanco y negro, para la impresora térmica."
              {...lazo('ticket_logo_url')}
            />
            <CampoImagenMarca
              etiqueta="Ícono (favicon)"
              tipo="favicon"
              ayuda="Cuadrado, 512×512. Si falta se usa el logo."
              {...lazo('favicon_url')}
            />
            {textos('tagline')}
          </Seccion>
          <Seccion titulo="Colores">{colores}</Seccion>
          <Seccion titulo="Ticket y lealtad">{textos('ticket_footer', 'loyalty_name')}</Seccion>
          <Seccion titulo="Contacto">
            {textos(
              'whatsapp',
              'phone',
              'email',
              'city',
              'address',
              'website',
              'instagram',
              'facebook',
              'tiktok',
            )}
          </Seccion>
          <Seccion titulo="Región">{textos('timezone', 'currency', 'locale', 'country', 'tax_pct')}</Seccion>
        </>
      ) : (
        <div className={DOS_COLUMNAS}>
          {textos('name')}
          {logo}
          {colores}
          {textos('whatsapp', 'city', 'timezone', 'currency')}
        </div>
      )}
      <BarraGuardar
        guardar={guardarLabel}
        hayCambios={hayCambios}
        guardando={guardando}
        onDescartar={descartar}
        sinCambios={!completo}
      />
    </form>
  )
}

/** No amount can be converted by itself: a bonus of 50 pesos is a meal in one country, and nothing in another. */
const preguntaPorMoneda = (moneda: string): Pregunta => ({
  titulo: `¿Cambiar la moneda a ${moneda || 'MXN'}?`,
  texto:
    'Los precios del menú, el envío, los mínimos y los montos del club se quedan con el mismo número, ahora en la moneda nueva. Revísalos después de guardar.',
  accion: 'Cambiar la moneda',
})

const DOS_COLUMNAS = 'grid min-w-0 items-start gap-5 @lg:grid-cols-2'

function Seccion({ titulo, children }: { readonly titulo: string; readonly children: ReactNode }) {
  return (
    <section aria-label={titulo} className="grid min-w-0 gap-5">
      <h4 className="border-b pb-2 text-xs font-semibold tracking-wide text-muted-foreground uppercase">
        {titulo}
      </h4>
      <div className={DOS_COLUMNAS}>{children}</div>
    </section>
  )
}
