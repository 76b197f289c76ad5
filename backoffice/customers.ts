import { seededRandom } from './seededRandom.ts';
import { PLACES } from './town.ts';

/** A customer's record as the back office keeps it. */
export type CustomerRow = {
  id: number;
  name: string;
  mobile: string;
  /** Above 0 the customer owes the shop, below 0 the shop holds an advance. */
  credit_balance: number;
  segment: string;
  address: string;
  pincode: string;
  lat: number;
  lng: number;
  gstin: string;
  /** Fields that only the page Parties needs, as staff entered them. */
  more?: Record<string, unknown>;
};

const PEOPLE =
  `Rajesh Agrawal|Sunita Sharma|Kiran Jadhav|Farida Shaikh|Amit Deshmukh|Lakshmi Venkataraman|Harpreet Kaur
Ramesh Patil|Nilesh Kulkarni|Pooja Mehta|Vikram Rathore|Anjali Gokhale|Joseph D'Souza|Shabana Ansari|Mahesh Bhosale
रमेश गुप्ता|सुनीता जोशी|Deepak Chaudhary|Sneha Pawar|Arvind Iyer|Manju Bansal|Sanjay Shinde|Rekha Nair|गणेश मोरे
Prakash Marwah|Vaishali Sawant|Yusuf Qureshi|Kavita Reddy|Dinesh Oswal|Madhuri Apte|Tushar Gaikwad|Usha Menon
प्रिया देशपांडे|Bharat Lodha|Savita Kamble|Naveen Shetty|Ritu Khandelwal|Anand Phadke|Meenakshi Sundaram|Jignesh Shah
Asha Kale|Imtiaz Pathan|Hemant Thakur|Geeta Solanki|विजय अग्रवाल|Nandini Rao|Suresh Jain|Archana Mahajan|Mohan Yadav
Zarina Merchant|Pankaj Trivedi|Shubhangi Dixit|Ajay Malhotra|Leela Krishnan|कमला देवी|Rohit Bafna|Trupti Wagh`
    .split(/[|\n]/)
    .map((name) => name.trim());

const SHOPS = [
  ['Shree Ganesh Caterers & Event Management Services', '27AAPFS4821K1ZP'],
  ['Hotel Annapurna', '27AACCH7712M1ZB'],
  ['Sai Mangal Karyalaya', '27ABCFS9034P1ZJ'],
  ['Mahalaxmi Traders', '27AEKPM1187Q1ZQ'],
] as const;

export function regularCustomers(): CustomerRow[] {
  return [...SHOPS, ...PEOPLE.map((name) => [name, ''] as const)].map(([name, gstin], index) => {
    const { name: street, pincode, lat, lng } = PLACES[index % PLACES.length]!;
    // Every third regular owes the shop money, and a few have paid in advance.
    const due = index % 3 === 0 ? 240 + ((index * 385) % 4200) : index % 17 === 5 ? -500 : 0;
    return {
      id: 501 + index,
      name,
      mobile: String(9822000000 + index * 7919),
      credit_balance: index === 0 ? 128450 : due,
      segment: index % 9 === 0 ? 'VIP' : 'Regular',
      address: `${index + 4}, ${street}`,
      pincode,
      // Spread the customers along the street.
      lat: Number((lat + seededRandom(index) * 0.004).toFixed(5)),
      lng: Number((lng + seededRandom(index + 1) * 0.004).toFixed(5)),
      gstin,
    };
  });
}
