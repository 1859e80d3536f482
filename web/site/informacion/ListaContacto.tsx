/*
 * Turns a restaurant's contact details into a bulleted list, with an entry for each detail that is
 * known. The list element is rendered even when it has no entries, so hayContacto is there to be
 * asked first.
 */
import type { Contacto } from '@/site/informacion/useContacto.ts'

/**
 * A known city needs no check of its own: useContacto joins it into domicilio, which is then not
 * empty.
 */
export function hayContacto({ whatsapp, telefono, correo, domicilio }: Contacto): boolean {
  return Boolean(whatsapp || telefono || correo || domicilio)
}

/** To whom customers turn about their data, by every way that the restaurant offers. */
export function ListaContacto({ contacto }: { readonly contacto: Contacto }) {
  const { whatsapp, telefono, correo, domicilio } = contacto
  return (
    <ul className="sitio-texto mt-3 grid list-disc gap-1.5 pl-5">
      {whatsapp && (
        <li>
          WhatsApp:{' '}
          <a href={whatsapp.enlace} target="_blank" rel="noopener noreferrer" className={ENLACE}>
            {whatsapp.numero}
          </a>
        </li>
      )}
      {telefono && <li>Teléfono: {telefono}</li>}
      {correo && (
        <li>
          Correo:{' '}
          <a href={`mailto:${correo}`} className={ENLACE}>
            {correo}
          </a>
        </li>
      )}
      {domicilio && <li>Domicilio: {domicilio}</li>}
    </ul>
  )
}

const ENLACE = 'text-enfasis underline underline-offset-4 wrap-anywhere'
