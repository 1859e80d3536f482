/** Monday first. Records keep a weekday by one of these: `clave` (hours, promotions), `iso` (the club) or `ingles` (payroll). */
export const SEMANA = [
  { clave: 'lunes', iso: 1, ingles: 'monday', nombre: 'Lunes', corto: 'Lun' },
  { clave: 'martes', iso: 2, ingles: 'tuesday', nombre: 'Martes', corto: 'Mar' },
  { clave: 'miercoles', iso: 3, ingles: 'wednesday', nombre: 'Miércoles', corto: 'Mié' },
  { clave: 'jueves', iso: 4, ingles: 'thursday', nombre: 'Jueves', corto: 'Jue' },
  { clave: 'viernes', iso: 5, ingles: 'friday', nombre: 'Viernes', corto: 'Vie' },
  { clave: 'sabado', iso: 6, ingles: 'saturday', nombre: 'Sábado', corto: 'Sáb' },
  { clave: 'domingo', iso: 7, ingles: 'sunday', nombre: 'Domingo', corto: 'Dom' },
] as const
