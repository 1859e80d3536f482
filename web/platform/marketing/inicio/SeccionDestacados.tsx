/*
 * Presents the online shop and the financial reports as two feature blocks, each paired with its
 * sample picture. The second is inverted, so from `lg` up the pictures stand on alternate sides.
 */
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { BloqueDestacado } from '@/platform/marketing/inicio/BloqueDestacado.tsx'
import { MaquetaResultados } from '@/platform/marketing/inicio/MaquetaResultados.tsx'
import { MaquetaTienda } from '@/platform/marketing/inicio/MaquetaTienda.tsx'

/**
 * Both blocks hide their picture below `md`, and the block itself hides its points below `sm`. On
 * a phone only the label, title and text remain, so the text has to make the case alone. The first
 * text is a fragment because it embeds the root domain, kept on one line by `whitespace-nowrap`;
 * the explicit `{' '}` saves the space that JSX would drop at the line break.
 */
export function SeccionDestacados() {
  return (
    <section className="mx-auto grid max-w-7xl gap-20 px-5 py-20 sm:px-8 lg:gap-32 lg:py-32">
      <BloqueDestacado
        etiqueta="Tienda en línea"
        titulo="Tu propia tienda, con tu marca y sin comisiones"
        texto={
          <>
            Tu restaurante tiene su página lista desde el primer día en{' '}
            <strong className="whitespace-nowrap">tu-restaurante.{dominioRaiz()}</strong> o en tu propio
            dominio. Tus clientes piden a domicilio o para recoger, y tú no pagas comisión por pedido.
          </>
        }
        puntos={[
          'Menú con fotos, categorías y promociones',
          'Cobertura por zonas, con el costo de envío que tú pones',
          'Pago con tarjeta o al recibir',
          'Seguimiento del pedido en vivo',
        ]}
        visual={<MaquetaTienda />}
        visualSoloEscritorio
      />
      <BloqueDestacado
        invertir
        etiqueta="Números claros"
        titulo="Sabe cuánto ganas, por sucursal y por platillo"
        texto="Cada venta descuenta el inventario según tu receta y alimenta tus reportes. Los gastos, la nómina y las comisiones de la terminal se juntan en el estado de resultados, mes a mes."
        puntos={[
          'Costeo automático de recetas',
          'Estado de resultados por sucursal',
          'Control del día y corte de caja ciego',
          'Panel para socios e inversionistas',
        ]}
        visual={<MaquetaResultados />}
        visualSoloEscritorio
      />
    </section>
  )
}
