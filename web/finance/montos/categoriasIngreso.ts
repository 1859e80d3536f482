/** What income that is no sale comes from. */
export const categoriasIngreso: readonly { readonly value: string; readonly label: string }[] = [
  { value: 'rental', label: 'Renta de espacios' },
  { value: 'events', label: 'Eventos' },
  { value: 'commissions', label: 'Comisiones' },
  { value: 'refunds', label: 'Reembolsos' },
  { value: 'other', label: 'Otro' },
]
