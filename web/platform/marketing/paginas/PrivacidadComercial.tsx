/*
 * Draws the privacy notice as fixed text inside the frame for legal documents, one SeccionLegal
 * for each heading. Only the company's name and domicile and the support address come from
 * elsewhere, and the terms of service draw on the same sources, so a correction there reaches both
 * documents.
 */
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { DATOS_LEGALES } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { CorreoSoporte } from '@/platform/marketing/paginas/CorreoSoporte.tsx'
import { DocumentoLegal, SeccionLegal } from '@/platform/marketing/paginas/DocumentoLegal.tsx'

export function PrivacidadComercial() {
  // Written in place instead of being taken from META_PAGINAS. The object is a new one at each
  // render, so anything that compares it by identity would see a change each time.
  useMetaPagina({
    titulo: 'Aviso de privacidad | Tavrix',
    descripcion: 'Cómo Tavrix trata los datos personales de los restaurantes y de sus usuarios.',
  })
  // The text keeps two roles apart: Tavrix answers for the data of owners and staff, while the
  // data of a restaurant's customers is handled on that restaurant's behalf. The second role is
  // stated both where the data is listed and where its use is explained, so the two passages have
  // to change together. The promise not to share data between restaurants stands in the terms as
  // well.
  return (
    <DocumentoLegal titulo="Aviso de privacidad">
      <SeccionLegal titulo="Responsable">
        <p>
          {DATOS_LEGALES.razonSocial}, con domicilio en {DATOS_LEGALES.domicilio}, es responsable del
          tratamiento de los datos personales que se recaban a través de Tavrix.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="Datos que recabamos">
        <ul>
          <li>De dueños y personal: nombre, correo, teléfono, rol y registros de acceso.</li>
          <li>Del restaurante: nombre, domicilio, datos de contacto e información de su operación.</li>
          <li>
            De los clientes del restaurante, por cuenta de este: nombre, teléfono, direcciones de entrega e
            historial de pedidos.
          </li>
        </ul>
      </SeccionLegal>
      <SeccionLegal titulo="Para qué los usamos">
        <ul>
          <li>
            Para prestar el servicio: crear tu cuenta y operar el punto de venta, los pedidos y los reportes.
          </li>
          <li>Para darte soporte, enviarte avisos de tu cuenta y cuidar su seguridad.</li>
          <li>Para mejorar Tavrix con información agregada que no identifica a nadie.</li>
        </ul>
        <p>
          Los datos de los clientes de cada restaurante se tratan por cuenta de ese restaurante, que es su
          responsable, y nunca se comparten con otros restaurantes.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="Transferencias">
        <p>
          Nuestros proveedores de infraestructura y servicios (alojamiento, correo, mensajería y procesadores
          de pago) tratan los datos solo para prestar el servicio. No vendemos datos personales.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="Tus derechos (ARCO)">
        <p>
          Puedes pedir el acceso, la rectificación o la cancelación de tus datos, oponerte a su tratamiento o
          retirar tu consentimiento escribiendo a <CorreoSoporte />. Te respondemos dentro de los plazos de
          ley.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="Cambios a este aviso">
        <p>Cualquier cambio se publica en esta página, con la fecha de su última actualización.</p>
      </SeccionLegal>
    </DocumentoLegal>
  )
}
