import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { listaDiasDobles } from '@/ordering/club/listaDiasDobles.ts'
import type { useReglasClub } from '@/ordering/club/useReglasClub.ts'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'

type Reglas = ReturnType<typeof useReglasClub>

const enteros = (monto: number) => formatearMoneda(monto, 'corto')

export const vecesCashback = (veces: number): string => `${veces === 2 ? 'Doble' : `${veces}×`} cashback`

/** What members get, each with its title; null for what this club does not give. */
export function ventajasDelClub(reglas: Reglas) {
  const { pct_base, pct_dias, pct_oro, pct_oro_dias, cumple_multiplicador } = reglas
  const enLinea = modosDePedir() !== ''
  const dias = listaDiasDobles(reglas.dias_dobles)
  const enDias = dias && ` y ${pct_oro_dias} % los ${dias}`
  const daMasEnOro = pct_oro > pct_base || (dias !== '' && pct_oro_dias > pct_dias)
  return {
    base: [
      `${pct_base} % de regreso`,
      `De cada pedido te regresamos el ${pct_base} % en saldo para tu siguiente compra${enLinea ? ', en sucursal o en línea' : ''}.`,
    ],
    dias:
      dias && pct_dias > pct_base
        ? [`${pct_dias} % los ${dias}`, `Los ${dias} tu cashback sube al ${pct_dias} %.`]
        : null,
    bono: [
      `${enteros(reglas.bono_bienvenida)} de bienvenida`,
      reglas.bono_compra_min > 0
        ? `Al hacer tu primera compra de ${enteros(reglas.bono_compra_min)} o más como miembro.`
        : 'Al hacer tu primera compra como miembro.',
    ],
    oro: daMasEnOro
      ? [
          'Nivel Oro',
          `Compra ${enteros(reglas.umbral_oro)} en ${reglas.ventana_oro_dias} días y gana ${pct_oro} % siempre${enDias}.`,
        ]
      : null,
    cumple:
      cumple_multiplicador > 1
        ? ['Tu cumpleaños', `${vecesCashback(cumple_multiplicador)} durante la semana de tu cumpleaños.`]
        : null,
    uso: [
      enLinea ? 'Úsalo donde quieras' : 'Úsalo en sucursal',
      `Al pagar en ${enLinea ? 'el sitio o en ' : ''}caja: das tu celular y confirmas con un código.`,
    ],
  } as const
}

export function condicionesDelClub(reglas: Reglas): readonly string[] {
  return [
    'El cashback se calcula sobre lo que pagas por tus platillos, sin envío ni propina, y se acredita cuando tu pedido queda pagado.',
    'Los pedidos con promoción, cupón o descuento no generan cashback. Lo que pagas con tu saldo tampoco.',
    `Puedes usar tu saldo${reglas.minimo_uso > 0 ? ` desde ${enteros(reglas.minimo_uso)}` : ' desde el primer pedido'}. Cubre tus platillos, no el envío. Sí puedes usarlo en pedidos con promoción.`,
    'En sucursal se usa con un código de 6 dígitos que te llega por SMS o que generas en Mi cuenta.',
    reglas.vigencia_dias > 0
      ? `Tu saldo vence si pasan ${reglas.vigencia_dias} días sin que compres; cada compra renueva la vigencia de todo tu saldo.`
      : 'Tu saldo no vence.',
    `El nivel se revisa con tus compras de los últimos ${reglas.ventana_oro_dias} días.`,
    'El cumpleaños se registra una sola vez y no se puede cambiar.',
    'Si un pedido se cancela, se devuelve el saldo que usaste y se quita el cashback que generó.',
    'El saldo no es canjeable por efectivo, no es transferible y es personal (ligado a tu celular).',
    `${nombreEmpresa('El restaurante')} puede cambiar los porcentajes y condiciones; el saldo que ya tengas se respeta.`,
  ]
}
