import { nombreImpuesto, paisEmpresa } from '@/core/empresa/empresaActual.ts'

/** What is set aside, as people call it where the restaurant is. */
export function nombresDeProvisiones() {
  const enMexico = paisEmpresa().code === 'MX'
  return {
    aguinaldo: enMexico ? 'Aguinaldo' : 'Sueldos extra',
    iva: nombreImpuesto(),
    isr: enMexico ? 'ISR' : 'Impuesto de renta',
  }
}
