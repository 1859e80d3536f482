/*
 * Builds a complete privacy notice from fixed Spanish text and fills in what is known about the
 * restaurant. The tenant gives the name, the country and the social profiles, while the contact
 * prop gives the address and the ways to get in touch. What the restaurant offers and whether a
 * pixel is set decide which helpers and cookies are named. Each gap has a wording of its own, so
 * that the sentences still read well when a detail is missing.
 */
import type { ReactNode } from 'react'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { idDelPixel } from '@/site/analitica/pixelMeta.ts'
import { hayContacto, ListaContacto } from '@/site/informacion/ListaContacto.tsx'
import type { Contacto } from '@/site/informacion/useContacto.ts'

/** Changes with the text below. */
export const FECHA_AVISO_PREDETERMINADO = '3 de enero de 2027'

/** Who keeps the data for the platform, unless it does so on a machine of its own. */
const ENCARGADO = import.meta.env.VITE_SUPABASE_URL ? ', con su proveedor Supabase' : ''

/** The privacy notice of restaurants that have written none. */
export function AvisoPredeterminado({ contacto }: { readonly contacto: Contacto }) {
  // Two sources with similar names: contact comes from the tenant and is read only for the social
  // profiles, whereas contacto is the prop. The company may be absent, hence the optional access
  // below.
  const { company, contact } = useTenant()
  // The networks through which messages can arrive, named in section 1. Boolean matters for the
  // two profiles: a blank one would otherwise leave an empty string, which passes the test for
  // strings and would be listed as a nameless network.
  const redes = [
    contacto.whatsapp && 'WhatsApp',
    Boolean(contact.instagram?.trim()) && 'Instagram',
    Boolean(contact.facebook?.trim()) && 'Facebook',
  ].filter((red) => typeof red === 'string')
  // In order of preference, since only the first two that exist are used.
  const medios = [
    contacto.whatsapp && 'escríbenos por WhatsApp',
    contacto.telefono && 'llámanos por teléfono',
    contacto.correo && 'escríbenos un correo',
  ].filter(Boolean)
  // Opens a sentence in section 5, hence the capital. With all three ways it becomes "Escríbenos
  // por WhatsApp o llámanos por teléfono", and the mail is left out; with only a mail address it
  // is that alone. With none, the visitor is sent to the staff, as in section 8.
  const comoPedirlo = conMayuscula(medios.slice(0, 2).join(' o ') || 'acércate a nuestro personal')
  // An empty company name also falls back to "este restaurante". The Mexican law is named only for
  // the country code MX; any other country, or none, gets the general wording. Stripe is listed
  // only where card payment is offered, and the Meta pixel is mentioned only if there is an id for
  // it. The section numbers are written by hand, so a section put in or taken out means
  // renumbering those after it.
  return (
    <div className="sitio-texto text-pretty [&_strong]:font-semibold [&_strong]:text-foreground">
      <p>
        <strong>{company?.name || 'este restaurante'}</strong>
        {contacto.domicilio && `, con domicilio en ${contacto.domicilio},`} es responsable del uso y la
        protección de tus datos personales. Este aviso cumple con{' '}
        {company?.country === 'MX' ? (
          <>
            la Ley Federal de Protección de Datos Personales en Posesión de los Particulares (
            <strong>LFPDPPP</strong>)
          </>
        ) : (
          'la legislación aplicable en materia de protección de datos'
        )}
        .
      </p>
      <ol>
        <Apartado numero={1} titulo="Datos que recabamos">
          <p>Para atender tus pedidos y tus mensajes podemos recabar:</p>
          <ul>
            <li>Identificación y contacto: nombre, teléfono y correo electrónico.</li>
            <li>Entrega: dirección, referencias y ubicación en el mapa.</li>
            <li>Pedidos: lo que pides, tu historial y tu forma de pago.</li>
            <li>Mensajes que nos envías{redes.length > 0 && ` por ${unirConY(redes)}`}.</li>
            <li>Navegación: páginas que visitas en este sitio y cookies.</li>
          </ul>
          <p>No recabamos datos personales sensibles.</p>
        </Apartado>
        <Apartado numero={2} titulo="Para qué los usamos">
          <p>
            <strong>Finalidades primarias</strong>, necesarias para darte el servicio:
          </p>
          <ul>
            <li>Tomar, preparar, cobrar y entregar tus pedidos.</li>
            <li>Responder tus mensajes, también por medio de asistentes automáticos.</li>
            <li>Dar seguimiento a tus pedidos y atender aclaraciones.</li>
          </ul>
          <p>
            <strong>Finalidades secundarias</strong>, a las que puedes negarte sin que eso afecte tus pedidos:
          </p>
          <ul>
            <li>Enviarte promociones.</li>
            <li>Hacer encuestas de satisfacción.</li>
            <li>
              Medir el uso del sitio y mostrar publicidad. Si pides con tu cuenta, para esto podemos compartir
              tu número cifrado con Meta Platforms; si pides sin cuenta, no.
            </li>
          </ul>
        </Apartado>
        <Apartado numero={3} titulo="Quién nos ayuda a tratarlos">
          <p>Estos encargados tratan datos por cuenta nuestra, solo para prestarnos su servicio:</p>
          <ul>
            <li>Meta Platforms, para los mensajes y la publicidad.</li>
            {seOfrece('tarjeta') && <li>Stripe, para los pagos con tarjeta.</li>}
            <li>Google, para los mapas y la verificación de direcciones.</li>
            <li>La plataforma Tavrix{ENCARGADO}, para el alojamiento y la base de datos.</li>
            <li>Los repartidores, para llevarte tu pedido.</li>
          </ul>
          <p>Nunca vendemos tus datos personales.</p>
        </Apartado>
        <Apartado numero={4} titulo="Cookies y píxeles">
          <p>
            Este sitio usa cookies y píxeles{idDelPixel() && ', entre ellos el de Meta,'} para recordar tu
            pedido, saber qué páginas se visitan y medir nuestra publicidad. Puedes desactivar las cookies en
            la configuración de tu navegador; algunas funciones del sitio podrían dejar de servir.
          </p>
        </Apartado>
        <Apartado numero={5} titulo="Tus derechos ARCO">
          <p>
            Puedes pedir el acceso a tus datos, su rectificación o su cancelación, y oponerte a su uso.{' '}
            {comoPedirlo}, dinos tu nombre y qué necesitas, y te responderemos por el mismo medio.
          </p>
        </Apartado>
        <Apartado numero={6} titulo="Cuánto tiempo los conservamos">
          <p>
            Guardamos tus datos mientras sean necesarios para los fines de este aviso y durante el tiempo que
            exijan las leyes. Después los eliminamos.
          </p>
        </Apartado>
        <Apartado numero={7} titulo="Menores de edad">
          <p>Nuestros servicios en línea están dirigidos a personas adultas.</p>
        </Apartado>
        <Apartado numero={8} titulo="Contacto">
          {hayContacto(contacto) ? (
            <>
              <p>Para cualquier duda o solicitud sobre tus datos personales, comunícate con nosotros:</p>
              <ListaContacto contacto={contacto} />
            </>
          ) : (
            <p>
              Para cualquier duda o solicitud sobre tus datos personales, acércate a nuestro personal en el
              restaurante.
            </p>
          )}
        </Apartado>
        <Apartado numero={9} titulo="Cambios a este aviso">
          <p>Este aviso puede cambiar. La versión vigente y su fecha se publican siempre en esta página.</p>
        </Apartado>
      </ol>
    </div>
  )
}

interface ApartadoProps {
  /**
   * Printed in the heading as given; nothing counts the sections or checks their order.
   */
  readonly numero: number
  readonly titulo: string
  readonly children: ReactNode
}

/**
 * One numbered section of the notice. It renders a list item, so it belongs directly inside the
 * ordered list above.
 */
function Apartado({ numero, titulo, children }: ApartadoProps) {
  // The list styles reach every ul among the children, however deep, so the sections can use bare
  // lists.
  return (
    <li className="mt-9 grid gap-3 [&_ul]:grid [&_ul]:list-disc [&_ul]:gap-1.5 [&_ul]:pl-5">
      <h2 className="sitio-h text-lg text-foreground">
        {numero}. {titulo}
      </h2>
      {children}
    </li>
  )
}
