/*
 * Draws the terms of service as seven numbered sections of fixed text inside the same frame as the
 * privacy notice. The operator's details are read from DATOS_LEGALES and the contact address is
 * drawn by CorreoSoporte, so neither is typed into the clauses.
 */
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { DATOS_LEGALES } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { CorreoSoporte } from '@/platform/marketing/paginas/CorreoSoporte.tsx'
import { DocumentoLegal, SeccionLegal } from '@/platform/marketing/paginas/DocumentoLegal.tsx'

export function TerminosComercial() {
  // The title and description live here and not in META_PAGINAS, so a new name for the document is
  // to be changed both here and in the heading below.
  useMetaPagina({
    titulo: 'Términos del servicio | Tavrix',
    descripcion: 'Términos y condiciones de uso de Tavrix, el sistema para restaurantes.',
  })
  // The representative is named in these terms only; the privacy notice takes just the name and
  // the domicile from the same record.
  const { razonSocial, representante, domicilio } = DATOS_LEGALES
  // The numbers are part of the titles, so a clause put in between means renumbering those after
  // it by hand. The explicit `{' '}` at the end of a line keeps a space that JSX would drop with
  // the line break, joining the word to the name or address that follows. Clause 3 makes the same
  // promise about other restaurants as the privacy notice, and the two must agree.
  return (
    <DocumentoLegal titulo="Términos del servicio">
      <SeccionLegal titulo="1. Quiénes somos">
        <p>
          Tavrix es un servicio en línea de punto de venta y operación para restaurantes. Lo opera{' '}
          {razonSocial}, representada por {representante}, con domicilio en {domicilio}.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="2. Tu cuenta">
        <p>
          Quien crea un restaurante en Tavrix responde por la información que captura, por las personas a las
          que da acceso y por mantener seguras sus contraseñas. Debe tener facultades para obligar al negocio
          que registra.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="3. Tus datos son tuyos">
        <p>
          La información de tu restaurante (ventas, clientes, menú y recetas) te pertenece. Tavrix la usa solo
          para prestarte el servicio y nunca la comparte con otros restaurantes. Puedes pedir una copia o su
          eliminación en cualquier momento.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="4. Pedidos en línea y pagos">
        <p>
          Tavrix no cobra comisión por los pedidos de tu tienda en línea. Los cobros con tarjeta los procesa
          el proveedor de pagos que conectes (por ejemplo, Stripe o Mercado Pago), con sus propios términos y
          tarifas.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="5. Uso aceptable">
        <p>
          No está permitido usar Tavrix para actividades ilegales, para enviar mensajes masivos no solicitados
          ni para intentar acceder a la información de otros restaurantes.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="6. Disponibilidad y responsabilidad">
        <p>
          Procuramos que Tavrix esté disponible en todo momento, pero puede interrumpirse por mantenimiento o
          por causas fuera de nuestro control. Tavrix no responde por pérdidas indirectas derivadas de esas
          interrupciones.
        </p>
      </SeccionLegal>
      <SeccionLegal titulo="7. Cambios y contacto">
        <p>
          Si estos términos cambian, te avisaremos con anticipación. Para cualquier duda, escríbenos a{' '}
          <CorreoSoporte />.
        </p>
      </SeccionLegal>
    </DocumentoLegal>
  )
}
